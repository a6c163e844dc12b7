import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SqliteDatabases } from '../../host/device/sqlite_databases.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { TodoDatabase } from '../../src/todos/store/todo_database.ts';
import { openPage, startApp } from '../harness/journey.ts';

/** 甲 to 丁, all in 工作 and of high priority. */
async function openTodos(preferences: object): Promise<Page> {
  const app = await startApp();
  const settings = { policiesAccepted: true, welcomeTipsShown: true, todoCustomSortEnabled: true };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ ...settings, ...preferences }));
  await app.restart();
  const todos = [...'甲乙丙丁'].map(
    (title, sortOrder) => new TodoItem({ id: title, title, sortOrder, priority: 'high', listId: 'work' }),
  );
  await new TodoDatabase(new SqliteDatabases(app.dataDir)).write(todos, [], []);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '待办', exact: true }).click();
  return page;
}

const titles = (place: Locator) => place.getByRole('listitem').allInnerTexts();

/** Holds a row over the upper or lower half of another element. */
async function carry(page: Page, from: Locator, to: Locator, half: 'upper' | 'lower') {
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
  await carry(page, row('丁'), row('甲'), 'lower');
  await page.mouse.up();
  await expect.poll(() => titles(high)).toEqual(['甲', '丁', '乙', '丙']);
  await carry(page, row('乙'), low, 'lower');
  await page.keyboard.press('Escape');
  await page.mouse.up();
  await carry(page, row('甲'), low, 'lower');
  await page.mouse.up();
  await expect.poll(() => titles(low)).toEqual(['甲']);
  expect(await titles(high)).toEqual(['丁', '乙', '丙']);
});

test('on the board a todo goes to another column, and a column before another', async () => {
  const page = await openTodos({});
  // Fails if the page goes away while the board is fetched.
  await page.getByRole('radio', { name: '看板' }).check({ force: true });
  const column = (name: string) => page.getByRole('region', { name, exact: true });
  await carry(page, column('工作').getByText('乙'), column('个人'), 'lower');
  await column('个人').getByText('松手移到该清单').waitFor();
  await page.mouse.up();
  await expect.poll(() => titles(column('个人'))).toEqual(['乙']);

  const chips = page.getByRole('button', { name: /^(收集箱|工作|个人) \d$/ });
  const names = async () => (await chips.allInnerTexts()).join();
  expect(await names()).toBe('收集箱 0,工作 3,个人 1');
  await carry(page, column('工作').getByRole('button', { name: '拖动排序' }), column('收集箱'), 'lower');
  await page.mouse.up();
  await expect.poll(names).toBe('工作 3,收集箱 0,个人 1');
  await page.getByRole('radio', { name: '数量' }).check({ force: true });
  await expect.poll(names).toBe('工作 3,个人 1,收集箱 0');
});
