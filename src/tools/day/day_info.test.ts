import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { dayInfoFor } from './day_info.ts';

test('a day has the labels of its festivals and birthdays, and is off by law', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2026, 9, 1) });
  const services = await startServices(device);
  const infoOf = (...day: [year: number, month: number, day: number]) =>
    dayInfoFor(services, DateTime.wall(...day));

  const start = DateTime.wall(1966, 10, 1);
  await services.get(eventManagerKey).addEvent(
    new CalendarEvent({
      id: 'mother',
      title: '妈妈',
      categoryId: 'default_category_birthday',
      allDay: true,
      start: start.with({ year: 2026 }),
      end: start.with({ year: 2026 }),
      specialData: new SpecialDateData({ type: 'birthday', originYear: 1966 }),
    }),
  );
  expect(infoOf(2026, 10, 1)).toMatchObject({ labels: ['国庆节', '妈妈60岁生日'], kind: 'dayOff' });
  expect(infoOf(2027, 1, 31).labels).toEqual(['南方小年']);
  expect(infoOf(2026, 5, 1).labels).toEqual(['劳动节']);
  // A festival gives no label to the days beside it, on which people still travel.
  expect(infoOf(2026, 10, 10)).toMatchObject({ labels: [], kind: 'makeUpWorkday' });
  expect(infoOf(2027, 2, 22).kind).toBe('workday');
});
