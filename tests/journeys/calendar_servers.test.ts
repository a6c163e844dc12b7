/*
 * Links the app to a real CalDAV server and follows the account through renaming, refused changes
 * and deletion. One server is started for the whole group and emptied before each test, while each
 * test starts its own app. Through mannerOf a test decides how the server treats single requests,
 * which makes refusals and slow answers repeatable. The helpers link and choose go through the
 * same menus that a user would.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { feedOf } from '../harness/feed_server.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { CalDavServer } from '../servers/caldav_server.ts';

/**
 * The Swedish locale writes a date as 2027-01-06. Without the dashes that is 20270106, the form of
 * an all-day date in iCalendar. It is the local day, while toISOString would give the one in UTC.
 */
const today = new Date().toLocaleDateString('sv').replaceAll('-', '');
const lesson = (name: string) => [`UID:${name}`, `SUMMARY:${name}`, `DTSTART;VALUE=DATE:${today}`];

describe.skipIf(!CalDavServer.isInstalled)('an account at a calendar server', () => {
  let server: CalDavServer;
  beforeAll(async () => {
    server = await CalDavServer.start();
  });
  // Called by hand because the server outlives the function that starts it. With await using it
  // would stop at the end of beforeAll.
  afterAll(() => server[Symbol.asyncDispose]());
  beforeEach(() => server.clear().catch(() => {}));

  // Tries the passwords in turn and expects all but the last to be refused: before the second is
  // filled in, the message about the first must have appeared. It is done when the account stands
  // in the list.
  async function link(page: Page, ...passwords: readonly string[]): Promise<void> {
    await page.getByRole('button', { name: '同意并继续' }).click();
    await page.getByRole('button', { name: '添加日历' }).click();
    await page.getByRole('menuitem', { name: '添加其他账号' }).click();
    await page.getByRole('button', { name: /^CalDAV 账号/ }).click();
    await page.getByLabel('显示名称').fill('家里');
    await page.getByLabel('服务器地址').fill(server.url);
    await page.getByLabel('用户名').fill('anna');
    for (const [at, password] of passwords.entries()) {
      if (at > 0) await page.getByText(/^无法获取用户身份信息/).waitFor();
      await page.getByLabel('密码').fill(password);
      await page.getByRole('button', { name: '保存' }).click();
    }
    await page.getByText(/^家里/).waitFor();
  }

  async function choose(page: Page, label: string, entry: string): Promise<void> {
    await page.getByRole('button', { name: `管理${label}` }).click();
    await page.getByRole('menuitem', { name: entry, exact: true }).click();
  }

  test('is linked after a wrong password, keeps its names and tells no secrets', async () => {
    await server.makeCalendar('/anna/work/');
    await server.putEvent('/anna/work/a.ics', lesson('数学'));
    const app = await startApp();
    const page = await openPage({ app });
    // Listening begins before the account is linked, so whatever the page logs about the failed
    // attempt is included.
    const logged: string[] = [];
    page.on('console', message => logged.push(message.text()));
    await link(page, 'open-sesame', 'secret');
    await page.getByText('数学').first().waitFor();

    const calendar = (name: string) => page.getByText(name, { exact: true });
    await page.getByText(/^家里/).click();
    await choose(page, 'work', '编辑');
    await page.getByLabel('日历名称').fill('公司');
    await page.getByRole('button', { name: '保存' }).click();
    await calendar('公司').waitFor();
    await server.putEvent('/anna/work/b.ics', lesson('物理'));
    await choose(page, '家里', '更新');
    // The new event is the sign that the update has come through. Only then does it mean something
    // that the user's own name 公司 is still there.
    await page.getByText('物理').first().waitFor();
    expect(await calendar('公司').count()).toBe(1);
    // A name changed at the server afterwards does replace the one given in the app.
    await server.describeCalendar('/anna/work/', { name: '总部' });
    await choose(page, '家里', '更新');
    await calendar('总部').waitFor();

    const files = await readdir(app.dataDir, { recursive: true, withFileTypes: true });
    const texts = files
      .filter(file => file.isFile())
      .map(file => readFile(join(file.parentPath, file.name), 'latin1'));
    // Both the wrong and the right password are looked for. The boundary after secret leaves
    // longer words such as secrets alone. The user name may be in the files, but not in what is
    // logged.
    expect([...(await Promise.all(texts)), ...logged].join('\n')).not.toMatch(/open-sesame|secret\b/);
    expect(logged.join('\n')).not.toContain('anna');
  });

  test('whose server refuses a change tells which, and the user can give it up', async () => {
    await server.makeCalendar('/anna/work/');
    await server.putEvent('/anna/work/a.ics', lesson('数学'));
    const app = await startApp();
    const page = await openPage({ app, hasOwnClock: true });
    await page.clock.install();
    await link(page, 'secret');
    // Only deletions are answered with 400, so the account still reads normally while this one
    // change is refused.
    server.mannerOf = ({ target }) => (target.startsWith('DELETE') ? 400 : 'pass');
    await page.getByText('数学').first().click();
    await page.getByRole('button', { name: '删除' }).first().click();
    await page.getByRole('button', { name: '删除', exact: true }).last().click();
    await expect
      .poll(async () => {
        // Each poll moves the page's clock on by two seconds, so whatever waits for a timer there
        // need not be waited for in real time.
        await page.clock.runFor(2_000);
        return page.getByText('家里 · 未能同步').count();
      })
      .toBe(1);
    await choose(page, '家里', '未同步的更改');
    await page.getByText(/^服务器不接受（400）/).waitFor();
    await page.getByRole('button', { name: '移除' }).click();
    await page.getByRole('button', { name: '移除', exact: true }).last().click();
    await page.getByText('所有更改都已同步').waitFor();
    // After the change is given up the event is shown again, as the server has never deleted it.
    expect(await page.getByText('数学').count()).toBeGreaterThan(0);
  });

  test('is deleted while it is fetched, and nothing comes back', async () => {
    const names = ['a', 'b', 'c'];
    const lessons = (name: string) => Array.from({ length: 100 }, (_, at) => lesson(`${name}${at}`));
    for (const name of names) await server.ask('PUT', `/anna/${name}/`, feedOf(...lessons(name)));
    const app = await startApp();
    const page = await openPage({ app });
    let fetched = 0;
    // A multiget is the request that fetches the events themselves. The first one passes and later
    // ones are held back for three seconds, so the account is deleted at 1/3 with answers still to
    // come.
    server.mannerOf = ({ body }) => (body.includes('multiget') && ++fetched > 1 ? 'after3s' : 'pass');
    await link(page, 'secret');
    await page.getByText('家里 · 同步 1/3').waitFor();
    await choose(page, '家里', '删除');
    await page.getByRole('button', { name: '删除', exact: true }).click();
    await page.getByText(/^家里/).waitFor({ state: 'detached' });
    await app.restart();
    await page.goto(app.url);
    // Waits until the page has loaded, since the count below would also be 0 on an empty one.
    await page.getByText('今日暂无日程').waitFor();
    expect(await page.getByText(/^家里/).count()).toBe(0);
    // Deleting the account in the app must leave the events at the server: all 100 of the first
    // calendar.
    expect((await server.textOf('/anna/a/')).match(/BEGIN:VEVENT/g)).toHaveLength(100);
  });
});
