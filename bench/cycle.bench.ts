import { createTestDevice } from '../host/testing/test_device.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { cycleDayOf } from '../src/cycle/rules/cycle_day.ts';
import { cycleStatistics } from '../src/cycle/rules/cycle_statistics.ts';
import { buildAnswerPlan } from '../src/cycle/rules/day_answer.ts';
import { summarizeFeelings } from '../src/cycle/rules/feelings_summary.ts';
import { CycleManager } from '../src/cycle/store/cycle_manager.ts';
import { faultsOfHistory } from '../src/cycle/store/fixtures/random_history.ts';
import { writeDailyNotes } from './daily_notes.ts';
import type { Bench } from './harness.ts';

const histories = 20_000;

export const bench: Bench = async measure => {
  await using device = await createTestDevice({ now: DateTime.wall(2025, 6, 30, 8) });
  const start = () => new CycleManager({ ...device, effects: noEffects });
  const { today } = device.clock;
  await writeDailyNotes(device.databases, today);
  const cycles = start();
  await cycles.load();

  await measure('ten years of daily notes: read at the start', () => start().load());
  await measure('the statistics', () => [
    cycleStatistics(cycles.periods),
    summarizeFeelings(cycles.dayRecords, today),
  ]);
  let answer = false;
  await measure('an answer planned, stored, and a month with it', async () => {
    answer = !answer;
    await cycles.applyDayAnswer(buildAnswerPlan(today, answer, cycles));
    return Array.from({ length: 42 }, (_, day) => cycleDayOf(today.addDays(day - 21), cycles));
  });

  const begun = performance.now();
  const faults = new Map<string, number>();
  for (let seed = 0; seed < histories; seed++) {
    for (const fault of await faultsOfHistory(seed)) faults.set(fault, seed);
  }
  const seconds = (performance.now() - begun) / 1000;
  console.log(
    `${histories} histories in ${seconds.toFixed(0)} s: ${faults.size} faults`,
    [...faults].slice(0, 9),
  );
};
