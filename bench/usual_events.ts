import { SystemClock } from '../src/base/time/clock.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { manyEvents } from '../src/events/store/fixtures/many_events.ts';

/** What a bench looks for today and in the middle of the next month: the first of its day, so that it has room. */
export const [titleToday, titleNextMonth] = ['00 今天', '00 下月'];

/** Ten years of events, every tenth repeating, as a person has them who uses the calendar a lot. */
export function usualEvents(count: number): readonly CalendarEvent[] {
  return [...soughtEvents(), ...manyEvents(count - 2).map(endAfterAYear)];
}

export function soughtEvents(): readonly CalendarEvent[] {
  const { today } = new SystemClock();
  return [
    new CalendarEvent({ id: '00 today', title: titleToday, start: today, allDay: true }),
    new CalendarEvent({
      id: '00 next month',
      title: titleNextMonth,
      start: today.with({ month: today.month + 1, day: 15 }),
      allDay: true,
    }),
  ];
}

/** 10,000 events, so many on each day around today. */
export function crowdedDays(eventsADay: number): readonly CalendarEvent[] {
  const count = 10_000;
  const firstDay = new SystemClock().today.addDays(-count / eventsADay / 2);
  return Array.from({ length: count }, (_, number) => {
    const start = firstDay.addDays(Math.floor(number / eventsADay)).with({ hour: 8 + (number % 12) });
    const end = start.with({ hour: start.hour + 1 });
    const categoryId = ['default_category_work', 'default_category_personal'][number % 2];
    return new CalendarEvent({ title: `日程 ${number} 与客户讨论方案`, categoryId, start, end });
  });
}

/** Habits and meetings do not go on for ever. */
function endAfterAYear(event: CalendarEvent): CalendarEvent {
  const { start, recurrence } = event;
  if (!start || (recurrence?.frequency !== 'daily' && recurrence?.frequency !== 'weekly')) return event;
  return event.copyWith({ recurrence: recurrence.copyWith({ until: start.addDays(365) }) });
}
