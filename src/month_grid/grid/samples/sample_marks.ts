/*
 * Derives shifts and weather from the number of the day alone, so they fall on the same days in
 * every month; only the ticket hint looks at more of the date.
 */
import { ChangeNotifier } from '../../../base/change/change_notifier.ts';
import type { DayMarkSource } from '../../cell/day_marks.ts';
import { ticketSaleHint } from '../../cell/ticket_sale_hint.ts';

const shifts = [
  { name: '早班', color: 0xff00897b },
  { name: '晚班', color: 0xff5e35b1 },
  { name: '休息', color: 0xff9e9e9e },
];
/**
 * The # of the colour is written %23, since a bare one would begin the fragment of the URL.
 */
const sun =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 18 18"%3E%3Ccircle cx="9" cy="9" r="5" fill="%23ffb300"/%3E%3C/svg%3E';

/** A week of shifts, then days with weather; tickets go on sale for the days around New Year. */
export const sampleMarks: DayMarkSource = {
  changes: new ChangeNotifier(),
  // Shifts take turns by remainder: 13 % 3 is 1, the second in the list, and the 15th gives the
  // first.
  marksOf: day => ({
    shift: day.day > 12 && day.day < 20 ? shifts[day.day % shifts.length] : undefined,
    weather: day.day > 19 && day.day < 27 ? { icon: sun, text: '晴 12° ~ 21°', open() {} } : undefined,
    ticketSale:
      ticketSaleHint(day, {
        onlyHolidays: true,
        presaleDays: 15,
        holidayInfoOf: ({ month, day }) =>
          month === 11 && day < 4 ? { holiday: day === 1 ? '元旦' : '', solar: day !== 2 } : null,
      }) ?? undefined,
  }),
};
