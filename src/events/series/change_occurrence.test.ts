import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { generateSeries } from '../../calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { changeOccurrence } from './change_occurrence.ts';
import { moveItem } from './move_item.ts';

const statutoryDays = new StatutoryDayTable();
const expander = new RecurrenceExpander(statutoryDays);
const context = { expander, statutoryDays };

function datesOf(item: CalendarEvent, end: DateTime): string[] {
  if (!item.start) return [];
  return [item.start, ...expander.expandOccurrences(item, item.start, end)]
    .filter(date => !expander.isSkippedOccurrenceDate(item, date))
    .map(date => date.toDateKey());
}

test('random', () => {
  const bad: Record<string, number> = {};
  const seen: Record<string, number> = {};
  const report = (kind: string, ...info: unknown[]) => {
    bad[kind] = (bad[kind] ?? 0) + 1;
    if ((bad[kind] ?? 0) < 5) console.log(kind, ...info.map(i => typeof i === 'string' ? i : JSON.stringify(i)));
  };
  for (let seed = 0; seed < 3000; seed++) {
    const { item, icsText } = generateSeries(seed);
    let state = (seed + 7) * 7919;
    const random = (limit: number) => {
      state = (state * 48_271) % 2_147_483_647;
      return (state >> 8) % limit;
    };
    let rule = item.recurrence;
    if (!rule || !item.start) continue;
    const lunar = random(4) === 0 && rule.monthlyType?.type !== 'MonthlyWeekday';
    if (lunar && rule.frequency === 'monthly') rule = rule.copyWith({ monthlyType: random(2) ? null : { type: 'MonthlyDay', days: [1, 15] } });
    let start = item.start;
    if (random(4) === 0 && rule.frequency === 'monthly') { start = start.with({ month: 1, day: 31 }); rule = rule.copyWith({ monthlyType: null }); }
    let event = new CalendarEvent({
      ...item, start, end: null, recurrence: rule,
      title: 'x',
      specialData: lunar ? new SpecialDateData({ isLunar: true }).forOccurrence(start, null) : null,
    });
    const plain = random(4) !== 0;
    if (!plain) event = event.copyWith({ recurrence: rule.copyWith(random(2) ? { skipHolidays: true } : { dateFilter: 'legalWorkday' }) });
    const end = start.addDays(rule.frequency === 'yearly' ? 12000 : 2500);
    const all = datesOf(event, end);
    const exDates = [all[random(all.length)], all[random(all.length)]].flatMap(d => (d ? [DateTime.parse(d)!] : []));
    event = event.copyWith({ exDates });
    const before = datesOf(event, end);
    const day = before[random(Math.min(before.length, 12))];
    if (!day) continue;
    const date = DateTime.parse(day)!;
    const cut = changeOccurrence(context, { series: event, date, scope: 'future', edit: e => e.copyWith({ title: 'y' }) });
    seen[cut.scope] = (seen[cut.scope] ?? 0) + 1;
    const after = [...datesOf(cut.series, end), ...(cut.added ? datesOf(cut.added, end) : [])];
    if (after.join() !== before.join()) {
        const i = after.findIndex((d, i) => d !== before[i]);
        report('cut', seed, day, lunar, icsText.split('\n').join(' '), event.recurrence, before.length, after.length, i, before.slice(i - 1, i + 3), after.slice(i - 1, i + 3), cut.added?.recurrence);
    }
    if (!plain) continue;
    // moves at 9:00
    event = event.copyWith({ start: start.with({ hour: 9, minute: 0 }), end: null });
    const from = datesOf(event, end);
    if (!from.includes(day)) continue;
    const days = random(9) - 4;
    const to = date.addDays(days).toDateKey();
    const step = (d: string) => DateTime.parse(d)!.addDays(days).toDateKey();
    const moved = (e: CalendarEvent) => { const s = e.deviceStart()!.addDays(days); return moveItem(e, { start: s }); };
    const kind = `${lunar && rule.frequency !== 'daily' && rule.frequency !== 'weekly' ? 'lunar ' : ''}${rule.frequency}`;
    for (const scope of ['future', 'all'] as const) {
      const result = changeOccurrence(context, { series: event, date, scope, edit: moved });
      const next = result.added ?? result.series;
      const got = datesOf(next, end.addDays(days));
      const rest = scope === 'future' ? from.filter(d => d >= day) : from;
      seen[`${kind} ${scope}`] = (seen[`${kind} ${scope}`] ?? 0) + 1;
      if (!got.includes(to)) report(`${kind} ${scope} lost`, seed, day, to, icsText.split('\n').join(' '), event.recurrence, rest.slice(0, 5), got.slice(0, 5), next.recurrence);
      else if (rule.frequency === 'daily' || rule.frequency === 'weekly' ? got.join() !== rest.map(step).join() : rule.count && got.length !== rest.length)
        report(`${kind} ${scope} other`, seed, day, to, icsText.split('\n').join(' '), event.recurrence, event.exDates, rest.slice(0, 5), got.slice(0, 5), rest.length, got.length, next.recurrence);
    }
  }
  console.log('bad', bad, seen);
});
