/*
 * Turns the festivals of a calendar and the computed solar terms into all-day events and puts the
 * user's reminders on them. A range is answered by building each day's event once, keeping it by
 * id, and comparing its reminders with those of the store on every request. Looking up a single id
 * takes the same path: the year in the id gives the range to search. The kept events belong to one
 * calendar object and are dropped as soon as another takes its place.
 */
import { Month, Weekday } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { HolidayCalendar, HolidayDay } from '../../calendar_core/festivals/holiday_calendar.ts';
import type { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { holidayRuleText, variationRuleOf } from '../../calendar_core/festivals/holiday_rule.ts';
import { type SolarTerm, solarTermsOfYear } from '../../calendar_core/lunar/solar_terms.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import type { BuiltInEventReminderStore } from './built_in_event_reminder_store.ts';
import { holidayCategoryId, holidayNumber, solarTermCategoryId } from './builtin_day_key.ts';
import type { ItemSource, OtherItem } from './item_source.ts';

interface Holidays {
  readonly calendar: HolidayCalendar;
  /**
   * Without this method, no deletion is offered for festivals.
   */
  delete?(id: number): Promise<void>;
}

/** Festivals and solar terms as items, with the reminders that the user has set on them. */
export class BuiltInDays implements ItemSource {
  /**
   * Events by item id, each with the reminders it had when last asked for. Views can rely on
   * getting the same object while nothing changes.
   */
  private readonly items = new Map<string, CalendarEvent>();
  private knownCalendar: HolidayCalendar | null = null;

  constructor(
    private readonly holidays: Holidays,
    private readonly reminders: BuiltInEventReminderStore,
  ) {}

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    const { calendar } = this.holidays;
    // Calendars are compared by identity, so edited festivals show only if they come with a new
    // calendar object. Without the clearing, an old name or rule would stay under the same id.
    if (calendar !== this.knownCalendar) this.items.clear();
    this.knownCalendar = calendar;
    return [
      ...calendar.holidaysBetween(firstDay, lastDay).map(day => this.itemOf(day.id, () => holidayItem(day))),
      ...solarTermsBetween(firstDay, lastDay).map(term =>
        this.itemOf(`solar_term_${term.start.year}_${term.name}`, id => solarTermItem(id, term)),
      ),
    ];
  }

  /**
   * What can be done with a festival or solar term. A festival is one entry of the list of festivals, and deleted for
   * all years.
   */
  otherItem(id: string): OtherItem | null {
    if (!/^(holiday|solar_term)_/.test(id)) return null;
    // `holiday_7_2022_2` gives number 7 and year 2022; `solar_term_2022_冬至` gives only the year.
    // An id with the right prefix but no such year still gets an answer, with a null item.
    const [, number, year] = /^(?:holiday_(\d+)|solar_term)_(\d{4})/.exec(id) ?? [];
    const { holidays } = this;
    // Solar terms have no festival number, so the comparison drops them along with the other
    // festivals.
    const daysBetween = (firstDay: DateTime, lastDay: DateTime) =>
      this.itemsBetween(firstDay, lastDay).filter(item => holidayNumber(item.id) === Number(number));
    return {
      item: year ? this.itemOfYear(Number(year), id) : null,
      goneText: '找不到节日数据',
      daysBetween: number ? daysBetween : undefined,
      delete: number && holidays.delete ? () => holidays.delete?.(Number(number)) : undefined,
    };
  }

  private itemOfYear(year: number, id: string): CalendarEvent | null {
    // The whole year is searched, since the id tells the year but not the day. This needs ids that
    // carry the year of the date itself, not the lunar year.
    const items = this.itemsBetween(DateTime.wall(year), DateTime.wall(year, 12, 31));
    return items.find(item => item.id === id) ?? null;
  }

  private itemOf(id: string, build: (id: string) => CalendarEvent): CalendarEvent {
    const known = this.items.get(id) ?? build(id);
    // The store hands out the same list until it loads or saves, so comparing by identity is
    // enough. Only a different list leads to a copy, which then replaces the kept event.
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

/**
 * Only a rule of the kind "nth weekday of a month" can be spelled out here. Other festivals get a
 * plain yearly rule; for lunar ones the lunar month and day travel in `specialData`.
 */
function yearlyRuleOf(holiday: HolidayItem): RecurrenceRule {
  const yearly = new RecurrenceRule({ frequency: 'yearly' });
  const rule = holiday.type === 'variation' ? variationRuleOf(holiday) : null;
  if (rule?.kind !== 'weekday') return yearly;
  // The rule counts months and weekdays from 1, `read` from 0: month 5 is read as 4 and gives
  // `may`, weekday 7 as 6 and gives `su`.
  const month = Month.read(rule.month - 1);
  const weekday = Weekday.read(rule.weekday - 1);
  return yearly.copyWith({
    byMonths: month && [month],
    monthlyType: weekday && { type: 'MonthlyWeekday', weekNumber: rule.ordinal, weekday },
  });
}

function solarTermsBetween(firstDay: DateTime, lastDay: DateTime): readonly SolarTerm[] {
  // Terms are computed by whole years and then cut to the range, both ends included. From
  // 2022-12-01 to 2023-01-05 the length is 2, so both years are asked.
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
