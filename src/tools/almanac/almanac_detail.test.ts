/*
 * Checks what an open details page does when the date it is given moves on.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { AlmanacDetailState } from './almanac_detail.ts';

test('goes on with today, unless another day is being read', async () => {
  await using device = await createTestDevice();
  const services = await startServices(device);
  const [today, tomorrow] = [DateTime.wall(2027, 1, 30), DateTime.wall(2027, 1, 31)];
  const dayAfterMidnight = (daysTurned: number) => {
    const page = new AlmanacDetailState({ services, date: today });
    page.showDay(page.dayIndex + daysTurned);
    const previous = page.props;
    // The new props must be in place before propsChanged is called, since it compares them with
    // the previous ones.
    page.props = { services, date: tomorrow };
    page.propsChanged(previous);
    return page.date.daysSince(today);
  };
  // Unturned, the page shows the old date and follows it to the next day, 1. Turned by five days,
  // it stays at 5.
  expect([0, 5].map(dayAfterMidnight)).toEqual([1, 5]);
});
