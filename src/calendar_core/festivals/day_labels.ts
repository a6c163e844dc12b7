import { ServiceKey } from '../../app_state/services.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../days/statutory_day_table.ts';
import { workdayMarkForDate } from '../days/weekend_rest.ts';
import type { StatutoryDayMark } from '../days/work_state_snapshot.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { lunarDayText } from '../lunar/lunar_texts.ts';
import { seasonLabel } from '../lunar/season_periods.ts';
import type { HolidayManager } from './holiday_manager.ts';

export const dayLabelsKey = new ServiceKey<DayLabels>('dayLabels');

/** What the calendar says of a day, whatever the user has planned for it. Texts are empty where there is nothing. */
export interface DayLunarInfo {
  readonly date: DateTime;
  /** The short text under the day's number: holiday, solar term, season or lunar day. */
  readonly label: string;
  /** Whether the label is more than the lunar day. */
  readonly hasMark: boolean;
  /** The mark in the corner of the day: the statutory one, else the user's own for weekends. */
  readonly badge: StatutoryDayMark | '';
  readonly statutoryMark: StatutoryDayMark | '';
  readonly holiday: string;
  readonly solarTerm: string;
  /** The name of a 三伏 or 数九 period on its first day, if the user wants to see it. */
  readonly season: string;
  /** The lunar date. Null outside the years that the calendar offers. */
  readonly lunarDate: LunarDate | null;
}

const mostKept = 4_000;

/**
 * What the calendar says of each day. Every cell of every month page asks, so each day is worked out once until
 * something changes.
 */
export class DayLabels {
  /** Tells when days may have other labels than before. */
  readonly changes: Listenable = {
    listen: listener => {
      const ends = this.revisions.map(revision => revision.listen(listener));
      return () => {
        for (const end of ends) end();
      };
    },
  };
  private readonly infos = new Map<number, DayLunarInfo>();
  private knownRevision = 0;

  constructor(
    private readonly settings: AppSettings,
    private readonly statutoryDays: StatutoryDayTable,
    private readonly holidays: HolidayManager,
  ) {}

  forDate(date: DateTime): DayLunarInfo {
    this.forgetOutdated();
    const known = this.infos.get(date.epochDay);
    if (known) return known;
    const info = this.describe(date.date);
    this.infos.set(date.epochDay, info);
    return info;
  }

  private describe(date: DateTime): DayLunarInfo {
    const lunarDate = LunarDate.fromSolar(date);
    const mainHoliday = this.holidays.calendar.mainHolidayOn(date);
    const holiday = mainHoliday?.shortName || mainHoliday?.name || '';
    const solarTerm = lunarDate?.solarTermName ?? '';
    const season = lunarDate && this.settings.showSanfuShujiuInCalendar ? seasonLabel(date) : '';
    const mark = holiday || solarTerm || season;
    const statutoryMark = this.statutoryDays.statutoryDayMark(date);
    return {
      date,
      label: mark || (lunarDate ? lunarDayText(lunarDate.month, lunarDate.day) : ''),
      hasMark: mark !== '',
      badge: statutoryMark || workdayMarkForDate(date, this.settings),
      statutoryMark,
      holiday,
      solarTerm,
      season,
      lunarDate,
    };
  }

  private get revisions(): readonly RevisionCounter[] {
    return [this.settings.calendarDisplayRevision, this.statutoryDays.revision, this.holidays.revision];
  }

  private forgetOutdated(): void {
    // Each revision only grows, so their sum tells of a change of any.
    const revision = this.revisions.reduce((sum, { value }) => sum + value, 0);
    if (revision === this.knownRevision && this.infos.size < mostKept) return;
    this.infos.clear();
    this.knownRevision = revision;
  }
}
