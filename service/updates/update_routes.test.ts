import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { TestService } from '../../tests/servers/test_service.ts';

const workdays = { version: '2612', data: [{ date: '20280101', state: '休' }] };
const offer = { new_version: '0.10.0', type: 1, url: 'https://example.com/corvel', logs: '更快了' };
/** Without a model. */
const assistant = {
  ai_model: false,
  ai_speech: false,
  ai_pictures: false,
  ai_demo_token: expect.stringMatching(/^[\w-]{22}$/),
};
const config = { ai_enabled: false, ad_list: [] };

test('what is written by hand counts at once, and a mistake in it changes nothing', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(dataFolder, { recursive: true }));
  await using service = await TestService.start({ dataFolder });
  const write = (name: string, text: string) => writeFile(join(dataFolder, name), text);
  const check = async (version = '0.9.1', wsver = '2611') =>
    (await service.ask('GET /update/check', { version, platform: 9, wsver })).data;
  const configure = () => service.ask('GET /app/config', { platform: 'linux', channel: 'tencent' });

  const ok = { status: 200, errcode: 0 };
  expect(await check()).toEqual({ type: 0 });
  expect(await configure()).toEqual({ ...ok, ...assistant, ai_enabled: true });

  await write('update.json', `\uFEFF${JSON.stringify(offer)}`);
  await write('workdays.json', JSON.stringify(workdays));
  await write('config.json', JSON.stringify(config));
  expect(await check()).toEqual({ ...offer, workstate: workdays });
  expect(await check('0.10.0', '2612')).toEqual({ type: 0, workstate: workdays });
  const fromPhone = await fetch(`${service.address}/1.0/update/check?version=0.9.1`, {
    headers: { 'sec-fetch-site': 'same-origin', connection: 'close' },
  });
  expect(await fromPhone.json()).toMatchObject({ data: { type: 0, workstate: workdays } });
  expect(await configure()).toEqual({ ...ok, ...assistant, ai_enabled: false, ad_list: [] });

  for (const text of [
    '{"new_version": "1.0',
    '[]',
    '{"new_version":"1.0.0","type":1,"url":"http://example.com"}',
  ]) {
    await write('update.json', text);
    expect([text, await check()]).toEqual([text, { ...offer, workstate: workdays }]);
  }
  await write(
    'workdays.json',
    JSON.stringify({ version: '2613', data: [{ date: '20280230', state: '休' }] }),
  );
  expect(await check('1.0.0')).toEqual({ type: 0, workstate: workdays });
  for (const text of ['{"ai_enabled":"false"}', '{"ai_enabled":true,"errcode":-1}']) {
    await write('config.json', text);
    expect([text, await configure()]).toEqual([
      text,
      { ...ok, ...assistant, ai_enabled: false, ad_list: [] },
    ]);
  }
  await rm(join(dataFolder, 'config.json'));
  expect(await configure()).toEqual({ ...ok, ...assistant, ai_enabled: true });
});
