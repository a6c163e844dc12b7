/*
 * Offers random answers, notes, settings and deletions for the cycle data of one device, all
 * around its own today, and lists what the device holds afterwards. The changes share one wrapper
 * that forgives a refused change, since the data may have moved on between the offer and the run.
 * `periodsOn` also checks the rules that must hold once all is synced, and words each breach so
 * that a comparison of devices is bound to fail.
 */
import { cycleSyncKey } from '../../src/cycle/cloud/cycle_sync.ts';
import { formatCyclePeriodDates } from '../../src/cycle/rules/cycle_statistics.ts';
import { buildAnswerPlan } from '../../src/cycle/rules/day_answer.ts';
import { cycleManagerKey } from '../../src/cycle/store/cycle_manager.ts';
import { RefusedChangeError } from '../../src/storage/refused_change_error.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Answers 这一天来月经了吗？, writes notes and deletes. */
export const randomPeriods: RandomWork = { changes: changesOfPeriods, shownOn: periodsOn };

type PeriodDevice = Pick<CloudDevice, 'services' | 'device'>;

const daysBack = Array.from({ length: 40 }, (_, index) => index);

export function changesOfPeriods(
  { services, device }: PeriodDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const cycles = services.get(cycleManagerKey);
  // From today back to 39 days ago, by the clock of the device.
  const day = device.clock.today.addDays(-(pick(daysBack) ?? 0));
  const date = day.formatDateKey();
  // Only a refusal is swallowed. Every other error goes on to the caller, or a real failure would
  // pass unnoticed.
  const change = (text: string, run: () => Promise<unknown>): RandomChange => ({
    text,
    // What has come from the cloud meanwhile may be in the way of the change.
    run: async () => {
      try {
        await run();
      } catch (error) {
        if (!(error instanceof RefusedChangeError)) throw error;
      }
    },
  });
  const answer = (isYes: boolean) =>
    change(`answers ${isYes} for ${date}`, async () =>
      cycles.applyDayAnswer(buildAnswerPlan(day, isYes, cycles)),
    );
  const slip = change(`answers false for ${date}, and takes it back`, async () => {
    const takeBack = await cycles.applyDayAnswer(buildAnswerPlan(day, false, cycles));
    await takeBack();
  });
  // Five of these nine entries are answers, so periods change most often. The flow level and the
  // cycle length are picked inside the closures, so they draw a random number only when the change
  // is run. A note is added to what the day has: a1 and value b2 give a1 b2.
  const changes = [
    ...[answer(true), answer(true), answer(false), answer(false), slip],
    change(`notes ${value} on ${date}`, () =>
      cycles.saveDayRecord(day, {
        flowLevel: pick([0, 1, 2]) ?? 0,
        notes: `${cycles.dayRecordOn(day)?.notes ?? ''} ${value}`.trim(),
      }),
    ),
    change(`clears ${date}`, () => cycles.clearDayRecord(day)),
    change(`sets the length for ${value}`, () =>
      cycles.saveSettings({ cycleLength: pick([27, 28, 29]) ?? 28 }),
    ),
    // Nobody waits for this sync: its requests wait for one another, and the clock stands still until the change is
    // done.
    change('is asked to sync', async () => void services.get(cycleSyncKey).syncCycleData()),
  ];
  const period = pick(cycles.periods);
  if (period) {
    changes.push(
      change(`notes ${value} for ${period.uuid}`, () =>
        cycles.savePeriod(period.copyWith({ notes: `${period.notes} ${value}`.trim() })),
      ),
      change(`deletes ${period.uuid}`, () => cycles.deletePeriod(period.uuid)),
    );
  }
  return changes;
}

/** All periods, and what is wrong: nothing may be unsent, and no two periods may overlap. */
export function periodsOn({ services }: Pick<PeriodDevice, 'services'>): readonly string[] {
  const cycles = services.get(cycleManagerKey);
  const { problem } = services.get(cycleSyncKey);
  // This needs the periods in order from the latest to the earliest, as the next index is taken
  // for the earlier one. An earlier period must end before the day on which the later one starts:
  // an end on the 5th and a start on the 5th overlap. An earlier period without an end counts as
  // overlapping too.
  const overlaps = cycles.periods.some(({ start }, index) => {
    const earlier = cycles.periods[index + 1];
    return earlier && !earlier.end?.isBefore(start);
  });
  const wrong = [
    problem,
    overlaps && 'periods overlap',
    ...cycles.unsentRows.map(row => `${row.entityKey} is unsent`),
  ];
  // A fresh UUID follows each problem, so two devices with the very same problem still show
  // different lines and do not pass as equal. Entries that are null, false or empty give no line.
  return [
    ...cycles.periods.map(
      period => `period ${period.uuid}: ${formatCyclePeriodDates(period)} ${period.notes}`,
    ),
    ...cycles.dayRecords.map(day => `day ${JSON.stringify(day.toJson())}`),
    `cycle of ${cycles.currentSettings.cycleLength} days`,
    ...wrong.flatMap(text => (text ? `${text} ${crypto.randomUUID()}` : [])),
  ];
}
