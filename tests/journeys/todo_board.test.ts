import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { TodoDatabase } from '../../src/todos/store/todo_database.ts';
import { openPage, startApp } from '../harness/journey.ts';

/** 甲 to 丁, all in 工作 and of high priority. */
const fourTodos = [...'甲乙丙丁'].map(
  (title, sortOrder) => new TodoItem({ id: title, title, sortOrder, priority: 'high', listId: 'work' }),
);

async function openTodos(preferences: object, todos = fourTodos): Promise<Page> {
  const app = await startApp();
  const settings = { policiesAccepted: true, welcomeTipsShown: true, todoCustomSortEnabled: true };
  // The data folder is known only once the app has started, so the preferences are written then
  // and the app is restarted to read them. Values given by a test replace the common ones.
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ ...settings, ...preferences }));
  await app.restart();
  await new TodoDatabase(new FolderDatabases(app.dataDir)).write(todos, [], []);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '待办', exact: true }).click();
  return page;
}

/**
 * The whole text of each row, which equals the title only as long as a row shows nothing else.
 */
const titles = (place: Locator) => place.getByRole('listitem').allInnerTexts();

/** Holds a row over the upper or lower half of another element. */
async function carry(page: Page, from: Locator, to: Locator, half: 'upper' | 'lower') {
  // The button is still down on return, so the caller has to release it. In a row 40 pixels high,
  // upper means 8 pixels from its top and lower 32, clearly on one side of the middle.
  await from.hover();
  await page.mouse.down();
  const { x = 0, y = 0, width = 0, height = 0 } = (await to.boundingBox()) ?? {};
  await page.mouse.move(x + width / 2, y + height * (half === 'upper' ? 0.2 : 0.8), { steps: 4 });
}

test('in the quadrants a todo lands where the line is, and stays when that is called off', async () => {
  const page = await openTodos({ todo_group_type_cache: 'quadrant' });
  const [high, low] = ['重要且紧急', '不重要但紧急'].map(name => page.getByRole('region', { name }));
  if (!high || !low) throw new Error('No quadrants');
  const row = (title: string) => high.getByRole('listitem').filter({ hasText: title });
  // Held over the lower half of 甲, 丁 lands behind it and before 乙.
  await carry(page, row('丁'), row('甲'), 'lower');
  await page.mouse.up();
  await expect.poll(() => titles(high)).toEqual(['甲', '丁', '乙', '丙']);
  await carry(page, row('乙'), low, 'lower');
  // Escape comes while the button is down, so the release after it must move nothing. The last
  // check confirms this: 乙 is still between 丁 and 丙.
  await page.keyboard.press('Escape');
  await page.mouse.up();
  await carry(page, row('甲'), low, 'lower');
  await page.mouse.up();
  await expect.poll(() => titles(low)).toEqual(['甲']);
  expect(await titles(high)).toEqual(['丁', '乙', '丙']);
});

test('on the board a todo goes to another column, and a column before another', async () => {
  const page = await openTodos({});
  // This fails if the page goes away while the board is fetched.
  await page.getByRole('radio', { name: '看板' }).check({ force: true });
  const column = (name: string) => page.getByRole('region', { name, exact: true });
  await carry(page, column('工作').getByText('乙'), column('个人'), 'lower');
  await column('个人').getByText('松手移到该清单').waitFor();
  await page.mouse.up();
  await expect.poll(() => titles(column('个人'))).toEqual(['乙']);

  const chips = page
    .locator('[aria-pressed]')
    .and(page.getByRole('button', { name: /^(收集箱|工作|个人) \d$/ }));
  const names = async () => (await chips.allInnerTexts()).join();
  expect(await names()).toBe('收集箱 0,工作 3,个人 1');
  await carry(page, column('工作').getByRole('button', { name: '拖动排序' }), column('收集箱'), 'lower');
  await page.mouse.up();
  // 工作 now stands before 收集箱, the column it was dropped on. Sorting by number afterwards gives 3,
  // 1, 0.
  await expect.poll(names).toBe('工作 3,收集箱 0,个人 1');
  await page.getByRole('radio', { name: '数量' }).check({ force: true });
  await expect.poll(names).toBe('工作 3,个人 1,收集箱 0');
});

test('a todo comes into sight where its new date puts it, and folded groups outlast the board', async () => {
  // Sixty days from the 1st of January 2090 fill one long group; day numbers above 31 run on into
  // the next months, so 第58天 is the 28th of February. The list gets so long that a row moved
  // within it can end up out of sight.
  const planned = Array.from({ length: 60 }, (_, day) => {
    return new TodoItem({ title: `第${day}天`, start: DateTime.wall(2090, 1, 1 + day, 9) });
  });
  const page = await openTodos({ todo_group_type_cache: 'date', todoCustomSortEnabled: false }, [
    ...planned,
    new TodoItem({ title: '买灯泡' }),
  ]);
  const row = page.getByRole('listitem').filter({ hasText: '买灯泡' });
  const group = page.getByRole('button', { name: /^计划/, expanded: true });
  await page.getByRole('region', { name: '未计划' }).scrollIntoViewIfNeeded();
  await carry(page, row, page.getByRole('listitem').filter({ hasText: '第58天' }), 'upper');
  await page.mouse.up();
  await row.getByText('明天').waitFor();
  await expect.poll(async () => (await row.boundingBox())?.y).toBeGreaterThan(0);

  // The locator asks for an expanded group and stops matching once it is folded, so the last line
  // looks for a folded one.
  await group.click();
  const views = page.getByRole('radiogroup', { name: '待办视图' });
  await views.getByRole('radio', { name: '看板' }).check({ force: true });
  // This choice belongs to the board. Waiting for it makes sure that the list was really left
  // before going back.
  await page.getByRole('radio', { name: '数量' }).waitFor();
  await views.getByRole('radio', { name: '日期' }).check({ force: true });
  await page.getByRole('button', { name: /^计划/, expanded: false }).waitFor();
});
