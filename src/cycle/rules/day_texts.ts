/*
 * Turns recorded cycle data and calendar facts into short Chinese texts for display. The functions
 * share no state and write nothing; each builds its text from what it is handed. Parts that may be
 * missing become empty or falsy values and drop out, so no stray separator is left behind.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { lunarFestivalsOf, solarFestivalsOf } from '../../calendar_core/festivals/day_festivals.ts';
import type { DayLunarInfo } from '../../calendar_core/festivals/day_labels.ts';
import { eachFestivalOnce } from '../../calendar_core/festivals/festival_names.ts';
import { type CycleData, periodOn, recordedAnswerOn } from './cycle_data.ts';
import type { CycleDayRecord } from './cycle_day_record.ts';
import { symptomLabel } from './cycle_levels.ts';
import { CyclePeriod } from './cycle_period.ts';

/** What is recorded of a day, in one line. */
export function cycleDayStatus(day: DateTime, data: CycleData): string {
  if (day.daysSince(data.today) > 0) return '未来日期，暂时不能记录';
  const period = periodOn(day, data);
  if (!period) {
    // Only a recorded 否 counts here. A day without any answer must fall through to the invitation
    // to answer.
    return recordedAnswerOn(day, data) === false ? '已记录：这一天没来' : '尚未记录，点击“是”或“否”保存';
  }
  const { projectedEnd } = data.estimate;
  // A recorded end rules out the projected one, so the forecast is added only while the period is
  // open.
  const end = !period.end && projectedEnd ? ` · 预计${monthDayText(projectedEnd)}结束` : '';
  // The start day itself is day 1: for a start on 2 June, 6 June gives 4 + 1 = 5.
  return `经期第 ${day.daysSince(period.start) + 1} 天${end}`;
}

/** Which day it is: weekday, lunar day and festivals, from what `DayLabels` says of it. */
export function cycleDateContext({
  date,
  lunarDate,
  solarTerm,
  holiday,
}: Pick<DayLunarInfo, 'date' | 'lunarDate' | 'solarTerm' | 'holiday'>): string {
  const names = [...solarFestivalsOf(date), ...(lunarDate ? lunarFestivalsOf(lunarDate) : []), solarTerm];
  const parts = [
    weekdayLabel(date.weekday, '周'),
    lunarDate && `农历${lunarDate.monthDayText}`,
    ...eachFestivalOnce([...names, holiday]),
  ];
  return parts.filter(Boolean).join(' · ');
}

/** A period or a day with all that was noted, for whoever looks through a list of them. */
export function cycleEntityLine(record: CyclePeriod | CycleDayRecord): string {
  // Both kinds of record have notes, so the class decides which layout applies.
  if (record instanceof CyclePeriod) {
    const { start, end, notes } = record;
    const days = `经期：${start.formatDateKey()} — ${end?.formatDateKey() ?? '进行中'}`;
    return notes === '' ? days : `${days}\n${notes}`;
  }
  const { date, menstruating, flowLevelLabel, painLevelLabel, symptoms, notes } = record;
  const parts = [
    menstruating !== null && (menstruating ? '来月经了' : '没来月经'),
    flowLevelLabel && `经量${flowLevelLabel}`,
    painLevelLabel && `疼痛${painLevelLabel}`,
    ...symptoms.map(symptomLabel),
    notes,
  ];
  return `${date.formatDateKey()}：${parts.filter(Boolean).join(' · ')}`;
}
