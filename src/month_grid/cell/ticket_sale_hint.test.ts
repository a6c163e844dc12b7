import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { ticketSaleHint } from './ticket_sale_hint.ts';

const near: Readonly<Record<string, { holiday: string; solar: boolean }>> = {
  '2025-10-01': { holiday: '国庆', solar: true },
  '2025-10-02': { holiday: '', solar: true },
  '2026-02-16': { holiday: '', solar: false },
};
const holidayInfoOf = (day: DateTime) => near[day.formatDateKey()] ?? null;

test.each([
  ['2025-09-17', 15, true, '国庆'],
  ['2025-09-18', 15, true, '10.2'],
  ['2025-09-20', 15, true, undefined],
  ['2025-09-20', 15, false, '10.4'],
  ['2026-02-02', 15, true, '廿九'],
  ['2025-10-01', 0, true, '国庆'],
  ['2025-08-03', 90, true, '国庆'],
])('on %s, %i days ahead, only holidays: %s', (day, presaleDays, onlyHolidays, label) => {
  const saleDay = DateTime.parse(day);
  const hint = saleDay && ticketSaleHint(saleDay, { presaleDays, onlyHolidays, holidayInfoOf });
  expect(hint?.label).toBe(label);
});
