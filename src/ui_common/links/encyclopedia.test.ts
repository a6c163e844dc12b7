import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { encyclopediaEntry, openEncyclopedia } from './encyclopedia.ts';
import { isMissingEntryPage } from './missing_article.ts';

const entry = encyclopediaEntry('厂庆日');

test.each([
  ['an article', 200, '<div class="lemma-summary">', {}, entry.url],
  ['no page', 404, '', {}, entry.searchUrl],
  ['a page that says so', 200, '<title>百度百科_404</title><body>词条不存在', {}, entry.searchUrl],
  ['another address', 302, '', { location: '/search/none' }, entry.searchUrl],
  ['an address elsewhere', 302, '', { location: 'https://example.com/404' }, entry.url],
])('opens one window, whatever the encyclopedia answers: %s', async (_, status, body, headers, opened) => {
  await using device = await createTestDevice();
  const services = new Services().provide(deviceKey, device);
  device.http.on(`GET ${entry.url}`, () => ({ status, headers, body }));
  device.http.on('GET https://baike.baidu.com/search/none', () => ({ status: 200, body: '<title>百科' }));
  await Promise.all([openEncyclopedia(services, entry), openEncyclopedia(services, entry)]);
  expect(device.links.opened).toEqual([opened]);
});

test.each([
  ['<title>404</title>', true],
  ['<title>404错误 - 百科</title>', true],
  ['<title>4040</title>', false],
  ['<title>百度安全验证</title><body>词条不存在', false],
  ['<body>请输入 验证码，词条不存在', false],
  [`<body>${'长'.repeat(600)}词条不存在`, false],
  ['<body><p>百度百科尚未收录<b>词条</b></p>', true],
  ['<body class="page"><div class="J-lemmaSummary">词条不存在', false],
])('%s is a missing article: %s', (html, isMissing) => {
  expect(isMissingEntryPage(new URL(entry.url), html)).toBe(isMissing);
});
