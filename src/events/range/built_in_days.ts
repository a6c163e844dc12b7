import { Month, Weekday } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { HolidayCalendar, HolidayDay } from '../../calendar_core/festivals/holiday_calendar.ts';
import type { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { holidayRuleText, variationRuleOf } from '../../calendar_core/festivals/holiday_rule.ts';
import { type SolarTerm, solarTermsOfYear } from '../../calendar_core/lunar/solar_terms.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import type { BuiltInEventReminderStore } from './built_in_event_reminder_store.ts';
import { holidayCategoryId, solarTermCategoryId } from './builtin_day_key.ts';
import type { ItemSource } from './item_source.ts';

/** Festivals and solar terms as items, with the reminders that the user has set on them. */
export class BuiltInDays implements ItemSource {
  private readonly items = new Map<string, CalendarEvent>();
  private knownCalendar: HolidayCalendar | null = null;

  constructor(
    private readonly holidays: { readonly calendar: HolidayCalendar },
    private readonly reminders: BuiltInEventReminderStore,
  ) {}

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    const { calendar } = this.holidays;
    if (calendar !== this.knownCalendar) this.items.clear();
    this.knownCalendar = calendar;
    return [
      ...calendar.holidaysBetween(firstDay, lastDay).map(day => this.itemOf(day.id, () => holidayItem(day))),
      ...solarTermsBetween(firstDay, lastDay).map(term =>
        this.itemOf(`solar_term_${term.start.year}_${term.name}`, id => solarTermItem(id, term)),
      ),
    ];
  }

  private itemOf(id: string, build: (id: string) => CalendarEvent): CalendarEvent {
    const known = this.items.get(id) ?? build(id);
    const reminders = this.reminders.remindersFor(known);
    const item = known.reminders === reminders ? known : known.copyWith({ reminders });
    this.items.set(id, item);
    return item;
  }
}

function holidayItem({ id, holiday, date }: HolidayDay): CalendarEvent {
  const { name, type, month, day } = holiday;
  return new CalendarEvent({
    id,
    title: name,
    description: holidayRuleText(holiday),
    allDay: true,
    start: date,
    categoryId: holidayCategoryId,
    recurrence: yearlyRuleOf(holiday),
    specialData:
      type === 'lunar' ? new SpecialDateData({ isLunar: true, lunarMonth: month, lunarDay: day }) : null,
  });
}

function yearlyRuleOf(holiday: HolidayItem): RecurrenceRule {
  const yearly = new RecurrenceRule({ frequency: 'yearly' });
  const rule = holiday.type === 'variation' ? variationRuleOf(holiday) : null;
  if (rule?.kind !== 'weekday') return yearly;
  const month = Month.read(rule.month - 1);
  const weekday = Weekday.read(rule.weekday - 1);
  return yearly.copyWith({
    byMonths: month && [month],
    monthlyType: weekday && { type: 'MonthlyWeekday', weekNumber: rule.ordinal, weekday },
  });
}

function solarTermsBetween(firstDay: DateTime, lastDay: DateTime): readonly SolarTerm[] {
  const years = Array.from({ length: lastDay.year - firstDay.year + 1 }, (_, index) => firstDay.year + index);
  return years
    .flatMap(year => solarTermsOfYear(year))
    .filter(({ start }) => start.epochDay >= firstDay.epochDay && start.epochDay <= lastDay.epochDay);
}

function solarTermItem(id: string, { name, start }: SolarTerm): CalendarEvent {
  return new CalendarEvent({
    id,
    title: name,
    description: `二十四节气：${name}`,
    allDay: true,
    start: start.date,
    categoryId: solarTermCategoryId,
    color: 0xff4caf50,
  });
}
