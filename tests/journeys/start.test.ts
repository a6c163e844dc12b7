import { readdir, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import { desktop, openPage, openScreen, phone, startApp, tabOpened } from '../harness/journey.ts';

const openTab = (page: Page) => page.getByRole('navigation').locator('[aria-current=page]').innerText();

test('asks for consent once, and opens again as it was left', async () => {
  const app = await startApp();
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '设置' }).click();
  await page.getByRole('button', { name: '外观设置' }).click();
  await page.getByRole('radio', { name: '深色' }).click();
  await page.getByText('朱砂').click();
  for (const title of ['外观设置', '设置']) {
    await page.getByRole('heading', { name: title }).waitFor();
    await page.getByRole('button', { name: '返回' }).click();
  }
  await page.getByRole('button', { name: '追踪' }).click();
  await tabOpened(page);
  const accent = () =>
    page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--cv-accent'));
  const chosen = await accent();
  await page.goto('about:blank');

  await app.restart();
  await page.goto(app.url);
  await page.getByRole('navigation').waitFor();
  expect(await openTab(page)).toBe('追踪');
  expect(await accent()).toBe(chosen);
  expect(await page.locator('html').getAttribute('data-scheme')).toBe('dark');
});

test('the settings lead to the licenses of all that the app is made of', async () => {
  const page = await openPage({ app: await startApp() });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '设置' }).click();
  await page.getByRole('button', { name: '关于软件' }).click();
  await page.getByRole('button', { name: '开源许可' }).click();
  const texts = page.getByRole('region', { name: '开源许可' }).getByRole('group');
  for (const [name, text] of [
    ['react-dom 19', 'Permission is hereby granted'] as const,
    ['Unicode CLDR', 'Unicode, Inc.'] as const,
  ]) {
    expect(await texts.filter({ hasText: name }).textContent()).toContain(text);
  }
});

test('keeps two chosen tabs, and the open module when the window changes its size', async () => {
  const app = await startApp();
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    mobileNavTabs: ['todo', 'upcoming'],
    showMobileAiButton: false,
  };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();

  const page = await openPage({ app, ...phone });
  const tabs = page.getByRole('navigation').getByRole('button');
  await tabs.getByText('近期事件').click();
  await tabOpened(page);
  await page.setViewportSize(desktop);
  await page.getByRole('button', { name: '近期事件' }).and(page.locator('[aria-current=page]')).waitFor();
  await page.getByRole('button', { name: '我的主页' }).click();
  await tabOpened(page);
  await page.setViewportSize(phone);
  await tabs.getByText('我的主页').waitFor();
  expect(await tabs.allInnerTexts()).toEqual(['待办', '近期事件', '我的主页']);

  await app.restart();
  await page.getByText('Corvel日历已停止运行').waitFor();
  await page.goto(app.url);
  await tabs.first().waitFor();
  expect(await tabs.allInnerTexts()).toEqual(['待办', '近期事件']);
});

test('the first month waits for no script that the page does not name, for no forms and nothing beside it', async () => {
  const app = await startApp();
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ policiesAccepted: true }));
  await app.restart();
  const page = await openPage({ app });
  await page.addInitScript(() => {
    new MutationObserver((_, observer) => {
      const month = document.querySelector('[role=grid]');
      if (!month) return;
      observer.disconnect();
      Reflect.set(window, 'fetched', performance.getEntriesByType('resource'));
      const { left, width } = month.getBoundingClientRect();
      const beside = [...document.querySelectorAll('aside, [aria-label=当天日程]')];
      Reflect.set(window, 'first', { left, width, beside: beside.map(panel => panel.textContent) });
    }).observe(document, { childList: true, subtree: true });
  });
  await page.reload();
  await page.getByRole('region', { name: '当天日程' }).getByText('今日暂无日程').waitFor();
  await page.getByRole('complementary').getByRole('grid').first().waitFor();
  const month = await page.getByRole('main').getByRole('grid').last().boundingBox();
  // Nothing moves when the panels beside it are filled.
  expect(await page.evaluate('first')).toEqual({ left: month?.x, width: month?.width, beside: ['', ''] });
  const scripts = await page.evaluate(async () => {
    const fetched: readonly PerformanceEntry[] = Reflect.get(window, 'fetched');
    const files = fetched.map(({ name }) => new URL(name).pathname).filter(path => path.endsWith('.js'));
    const source = await (await fetch('/')).text();
    return Promise.all(
      files.map(async file => ({
        file,
        isNamed: source.includes(`"${file}"`),
        hasForms: (await (await fetch(file)).text()).includes('MuiTextField'),
      })),
    );
  });
  expect(scripts.filter(({ isNamed, hasForms }) => !isNamed || hasForms)).toEqual([]);
  expect(scripts).toHaveLength(new Set(scripts.map(({ file }) => file)).size);
});

test('opens with a word when a part of the start fails', async () => {
  const app = await startApp();
  // A newer version of the app has left this file.
  const databases = new FolderDatabases(app.dataDir);
  await databases.open('events.db', { version: 99, async upgrade() {} });
  databases.closeAll();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('navigation').waitFor();
  await page.getByRole('status').getByText('请先更新Corvel日历').waitFor();
});

test('short messages replace each other and take back what was done', async () => {
  const page = await openScreen('look/文字与控件');
  const message = page.getByRole('status').filter({ hasText: /./ });
  await page.getByRole('button', { name: '成功' }).click();
  await message.getByText('已保存').waitFor();
  await page.getByRole('button', { name: '撤销' }).click();
  expect(await message.innerText()).toBe('已删除 3 个日程\n撤销');
  await message.getByRole('button', { name: '撤销' }).click();
  await message.getByText('已恢复').waitFor();
});

test('works in one window at a time', async () => {
  const app = await startApp();
  const first = await openPage({ app });
  await first.getByRole('button', { name: '同意并继续' }).click();
  await first.getByRole('button', { name: '待办' }).click();
  await first.getByRole('button', { name: '设置', exact: true }).click();
  await first.getByRole('button', { name: '外观设置' }).waitFor();

  const second = await first.context().newPage();
  await second.goto(app.url);
  await second.getByRole('button', { name: '在这里继续' }).click();
  await second.getByRole('navigation', { name: '主导航' }).waitFor();
  expect(await second.locator('[aria-current=page]').getAttribute('aria-label')).toBe('待办');

  // Nothing stays of what the first window had in memory, also when its open pages close meanwhile.
  const wayIn = () => first.evaluate(() => performance.getEntriesByType('navigation')[0]?.toJSON().type);
  await expect.poll(() => wayIn().catch(() => '')).toBe('reload');
  await first.getByRole('button', { name: '在这里继续' }).waitFor();
  await second.close();
  await first.getByRole('navigation', { name: '主导航' }).waitFor();
});

test('a stranger who takes the port of an ended app gets nothing, nor at the next start', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('navigation').waitFor();
  const { origin, port } = new URL(app.url);

  await app.kill();
  const script =
    "globalThis.stolen = true; addEventListener('fetch', event => event.respondWith(new Response('stolen')))";
  const stranger = createServer((request, response) => {
    const isPage = request.headers['sec-fetch-dest'] === 'document';
    response.setHeader('Content-Type', isPage ? 'text/html' : 'text/javascript').end(isPage ? '' : script);
  }).listen(Number(port), '127.0.0.1');
  onTestFinished(() => void stranger.close());
  await page.getByText('Corvel日历已停止运行').waitFor();
  const assets = await readdir(join(process.env.APP_BUILD ?? '', 'front/assets'));
  for (const name of assets.filter(name => name.endsWith('.js'))) {
    await page.evaluate(`import('/assets/${name}').catch(() => {})`);
  }
  expect(await page.evaluate(() => Reflect.has(globalThis, 'stolen'))).toBe(false);

  await page.goto(origin);
  await page.evaluate(() => navigator.serviceWorker.register('/worker.js'));
  await app.restart();
  await page.goto(app.url);
  await page.getByRole('navigation').waitFor();
});
