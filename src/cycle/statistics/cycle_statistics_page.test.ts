/*
 * Checks which series the chart opens with, and that a choice outlives a change of the records.
 * Periods are saved through the manager, and a new state is made after each save; then one state
 * is kept while a period is deleted.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';
import { CycleStatisticsState } from './cycle_statistics_page.ts';

test('the chart begins with what there is, and stays with what was chosen', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 10, 8) });
  const services = await startServices(device);
  const cycles = services.get(cycleManagerKey);
  // The default is worked out when a state is constructed, so each check needs a new one.
  const startsWithPeriods = () => new CycleStatisticsState({ services }).showPeriodLengths;
  const period = new CyclePeriod({ start: DateTime.wall(2027, 1, 6) });
  const shown = [startsWithPeriods()];
  for (const next of [
    period,
    period.copyWith({ end: DateTime.wall(2027, 1, 9) }),
    new CyclePeriod({ start: DateTime.wall(2026, 12, 7), end: DateTime.wall(2026, 12, 11) }),
  ]) {
    await cycles.savePeriod(next);
    shown.push(startsWithPeriods());
  }
  // In turn: no period, one still going on and without a length, the same one ended, and two
  // periods, which make a cycle.
  expect(shown).toEqual([false, false, true, false]);

  const page = new CycleStatisticsState({ services });
  page.attach(() => {});
  // With two periods the default is false, so this goes against it.
  page.selectSeries(true);
  await cycles.deletePeriod(period.uuid);
  expect(page.showPeriodLengths).toBe(true);
  // From 7 to 11 December is five days, as both ends count. One period alone has no cycle length.
  expect(page.figures).toMatchObject({ cycleLengths: [], periodLengths: [{ days: 5 }] });
});
