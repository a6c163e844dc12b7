/*
 * Kills a writing process five times on the same data folder and reopens the device after each
 * kill. What is then in the database is turned back into a list of finished steps, which must
 * include every step that was confirmed before any of the kills.
 */
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { killWhileWriting } from '../../../host/testing/kill_while_writing.ts';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { importedTodos } from '../../../tests/harness/todo_writer.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { at, daysOf } from '../../events/series/fixtures/series.ts';
import { TodoDatabase } from '../store/todo_database.ts';

const writer = fileURLToPath(new URL('../../../tests/harness/todo_writer.ts', import.meta.url));

test('whenever the app is killed, nothing confirmed is missing and nothing is half done', async () => {
  let device = await createTestDevice();
  // Kept across all kills, so a later kill that damages an earlier round is noticed, too.
  const confirmed: string[] = [];
  for (let kill = 0; kill < 5; kill++) {
    confirmed.push(...(await killWhileWriting(writer, device.dataFolder)));
    device = await device.reopen();
    const database = new TodoDatabase(device.databases);
    const todos = await database.load();
    const records = (await database.pendingTrackingActions()).map(({ occurrence }) => occurrence);
    const found = [...new Set(todos.map(({ title }) => title))].flatMap(round =>
      stepsOf(round, todos, records),
    );
    // More may be found than was confirmed, since a step can be stored just before the kill and
    // never be reported. The texts are compared exactly, so `stepsOf` has to word the steps as the
    // writer does.
    expect(found).toEqual(expect.arrayContaining(confirmed));
  }
  await device.dispose();
});

/** The steps of a round that are stored. No step may be there in part, nor without what it records. */
function stepsOf(round: string, todos: readonly TodoItem[], records: readonly string[]): string[] {
  const series = todos.filter(({ title, recurrence }) => title === round && recurrence);
  const imported = todos.filter(({ title, recurrence }) => title === round && !recurrence);
  const moved = imported.filter(({ listId }) => listId === 'moved').length;
  const isTicked = series.some(({ repeatOffsetDate }) => repeatOffsetDate);
  expect(imported).toHaveLength(importedTodos);
  expect([0, importedTodos]).toContain(moved);
  // Splitting a series must neither lose nor double a day: one series or both parts together have
  // ten.
  expect(series.flatMap(todo => daysOf(todo, at('2025-12-31')))).toHaveLength(10);
  expect(records.includes(`${round} day 1`)).toBe(isTicked);
  expect(records.includes(`${round} day 4`)).toBe(series.length === 2);
  // The import needs no condition here, because the checks above have already failed if it is
  // incomplete.
  return [
    `imported ${round}`,
    ...(moved > 0 ? [`moved ${round}`] : []),
    ...(isTicked ? [`ticked ${round}`] : []),
    ...(series.length === 2 ? [`split ${round}`] : []),
  ];
}
