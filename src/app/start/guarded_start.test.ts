/*
 * Runs three steps side by side, one that succeeds, one that throws and one that rejects, and
 * checks the outcomes, the failed labels and the log. The console is replaced to collect its
 * lines, and a manual clock makes the logged duration exact.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { GuardedStart } from './guarded_start.ts';

afterEach(() => vi.restoreAllMocks());

test('a step that fails costs only itself, and the log tells how each one went', async () => {
  const lines: unknown[] = [];
  vi.spyOn(console, 'info').mockImplementation(line => lines.push(line));
  vi.spyOn(console, 'error').mockImplementation(line => lines.push(line));
  const clock = new ManualClock(0);
  const start = new GuardedStart(clock);
  const steps: string[] = [];

  const outcomes = await start.sideBySide([
    {
      label: 'NoteManager',
      async run() {
        steps.push('notes begin');
        await null;
        steps.push('notes end');
        clock.advance(12);
      },
    },
    {
      label: 'TodoManager',
      // Throws at once instead of returning a rejected promise. Both kinds of failure must end as
      // false.
      run() {
        steps.push('todos');
        throw new Error('damaged');
      },
    },
    { label: 'CourseManager', run: () => Promise.reject(new Error('locked')) },
  ]);
  // The outcomes follow the order of the tasks, not the order in which they end.
  expect(outcomes).toEqual([true, false, false]);
  expect(steps).toEqual(['notes begin', 'todos', 'notes end']);
  expect(start.failed).toEqual(['TodoManager', 'CourseManager']);
  expect(lines).toContain('[_safeInit] NoteManager 初始化成功，耗时: 12ms');
  expect(lines).toContain('[_safeInit] TodoManager 初始化失败: Error: damaged');

  // Earlier failures must not keep later steps from running.
  await start.inTurn([{ label: 'EventManager', run: () => steps.push('events') }]);
  expect(steps.at(-1)).toBe('events');
});
