/*
 * Plays whole visits to the notes page in a browser. Each test starts an app of its own, agrees to
 * the opening question, opens '便签' and then works through roles, keys and taps. Typed words go to
 * whatever has the focus, so the waits between the steps are what keep them in the right note. One
 * test also reaches behind the page, into the data folder and the database, to make storing fail.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('the open note and its last words outlive a window that gets narrow and wide again', async () => {
  const page = await openPage({ app: await startApp() });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();
  // The text of a note can be edited once it is read.
  const text = page.getByRole('textbox', { name: '便签内容' }).and(page.locator('[contenteditable=true]'));
  for (const line of ['买菜', '订票']) {
    await page.getByRole('button', { name: '新建便签' }).first().click();
    // The text of an empty note reads as a single line break. Waiting for it shows that the new
    // note has taken the place of the one before. Without that, '订票' could be typed into '买菜'.
    await expect.poll(() => text.innerText()).toBe('\n');
    await text.click();
    await page.keyboard.type(line);
    await page.getByRole('button', { name: line, exact: true }).waitFor();
  }

  // No click comes before this, so the words land in the second note only if it still has the
  // focus. The same holds for '了' after the window got narrow: '订票' becomes '订票，窄' and then
  // '订票，窄了'.
  await page.keyboard.type('，窄');
  await page.setViewportSize({ width: 400, height: 800 });
  await page.getByRole('button', { name: '返回' }).waitFor();
  await page.keyboard.type('了');
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.getByRole('button', { name: '订票，窄了', exact: true }).waitFor();
  expect(await text.innerText()).toBe('订票，窄了');

  await page.getByRole('main').getByRole('button', { name: '搜索' }).click();
  await page.keyboard.type('买');
  // '订票，窄了' has no '买' in it, so its leaving the list is the sign that the search has taken
  // effect. The note itself has to stay open although it was not found.
  await page.getByRole('button', { name: '订票，窄了', exact: true }).waitFor({ state: 'detached' });
  await page.locator('mark', { hasText: '买' }).waitFor();
  expect(await text.innerText()).toBe('订票，窄了');
});

test('all notes are one stop of Tab, and whoever ends a search is at what was found', async () => {
  const page = await openPage({ app: await startApp({ demo: true }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();
  // A focused element without text, such as a button with only an icon, is known by its label
  // instead.
  const focused = () =>
    page.evaluate(() => document.activeElement?.textContent || document.activeElement?.ariaLabel);
  const search = page.getByRole('main').getByRole('button', { name: '搜索' });
  await search.focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  expect(await focused()).toBe('产品周会纪要');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  expect(await focused()).toBe('阅读摘录');
  // Tab leaves the notes altogether, and Shift+Tab comes back to the note that last had the focus,
  // not to the first one.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('阅读摘录');
  // With force, Playwright skips its checks that the radio can be pressed, so something drawn over
  // the input does not hold up the test.
  await page.getByRole('radio', { name: '宫格视图' }).check({ force: true });
  await page.getByRole('button', { name: '产品周会纪要', exact: true }).focus();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowRight');
  expect(await focused()).toBe('家庭采购清单');
  await search.focus();
  await page.keyboard.press('Enter');
  await page.keyboard.type('旅行');
  // Enter goes to what was found, so the list has to be filtered first. This note does not match
  // '旅行', and its going shows that the filter is applied.
  await page.getByRole('button', { name: '家庭采购清单' }).waitFor({ state: 'detached' });
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('日本旅行清单');
});

test('on a phone, going back from a new note in which nothing was written leaves none', async () => {
  const page = await openPage({ app: await startApp(), ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '便签', exact: true }).tap();
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  await page.getByRole('textbox', { name: '便签内容' }).waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: '快速开始' }).waitFor();
});

test('on a phone, going back closes a note that first had to stay because nothing could be stored', async () => {
  const app = await startApp();
  const page = await openPage({ app, ...phone });
  await page.getByRole('button', { name: '同意并继续' }).tap();
  await page.getByRole('button', { name: '便签', exact: true }).tap();
  await page.getByRole('button', { name: '新建', exact: true }).tap();
  const text = page.getByRole('textbox', { name: '便签内容' });
  // The text is not tapped in this test: the new note has to take the focus by itself, and typing
  // makes sense only once it can be edited.
  await expect.poll(() => text.getAttribute('contenteditable')).toBe('true');
  // Nothing can be written where a file has the name of the folder.
  const files = join(app.dataDir, 'files', 'support');
  // This has to happen before the first word is typed. If a folder named note_drafts were there
  // already, writing a file of that name would fail.
  await mkdir(files, { recursive: true });
  await writeFile(join(files, 'note_drafts'), '');
  const notes = new Sqlite(join(app.dataDir, 'notes.db'));
  // A trigger is part of the database file, so it also stops the inserts that the app makes over
  // its own connection. Updates of existing rows would still pass.
  notes.exec("CREATE TRIGGER full BEFORE INSERT ON notes BEGIN SELECT RAISE(ABORT, 'full'); END");
  await page.keyboard.type('哪儿也没有存');
  await page.goBack();
  await page.getByRole('button', { name: '继续编辑' }).tap();
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  // Only the database is opened up again. The file in the place of the drafts folder stays, so the
  // second way back has to succeed by inserting the note.
  notes.exec('DROP TRIGGER full');
  notes.close();
  await page.goBack();
  await page.getByRole('button', { name: '哪儿也没有存' }).waitFor();
});

test('while notes are being chosen, the menu of one adds it or moves all that are chosen', async () => {
  const page = await openPage({ app: await startApp({ demo: true }) });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();
  const choose = async (note: string, entry: string) => {
    await page.getByRole('button', { name: note, exact: true }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: entry }).click();
  };
  // The first '批量整理' begins the choice with one note and the second adds another. The move is then
  // asked for from the menu of a single note, yet the dialog has to count 2.
  await choose('日本旅行清单', '批量整理');
  await choose('阅读摘录', '批量整理');
  await choose('日本旅行清单', '移动已选便签到分组');
  await page.getByRole('dialog', { name: '移动 2 条便签' }).waitFor();
});
