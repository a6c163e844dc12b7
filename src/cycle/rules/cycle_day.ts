/*
 * Turns the records and the estimate into what the month shows of a day, and that into words.
 * cycleDayOf gathers the mark and the facts beside it from CycleData, and describeCycleDay works
 * from that result alone. Nothing is stored here, so a day has to be computed anew once the
 * records or today change.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { type CycleData, periodOn } from './cycle_data.ts';
import type { CycleDayRecord } from './cycle_day_record.ts';
import type { CycleEstimate } from './cycle_estimate.ts';
import type { CyclePeriod } from './cycle_period.ts';

export type CycleDayMark = 'none' | 'period' | 'predictedPeriod' | 'fertile' | 'ovulation';

/** What the month shows of a day. */
export interface CycleDay {
  readonly date: DateTime;
  readonly mark: CycleDayMark;
  readonly isToday: boolean;
  /**
   * Stands beside the mark, as a day can be a predictedPeriod and a possible start at once.
   */
  readonly inStartWindow: boolean;
  readonly dayRecord: CycleDayRecord | null;
  readonly coveringPeriod: CyclePeriod | null;
}

const markTexts: Readonly<Record<CycleDayMark, string>> = {
  none: '暂无周期标记',
  period: '已记录经期',
  predictedPeriod: '预计经期',
  fertile: '估计排卵期',
  ovulation: '估计排卵日',
};

/** What the marks mean, below the month. */
export const cycleMarkLegend: readonly {
  readonly mark: CycleDayMark;
  readonly label: string;
  readonly tooltip: string;
}[] = [
  { mark: 'period', label: '经期', tooltip: '已记录的经期' },
  { mark: 'predictedPeriod', label: '预测经期', tooltip: `${markTexts.predictedPeriod}，仅供参考` },
  { mark: 'fertile', label: '预计排卵期', tooltip: `${markTexts.fertile}，仅供参考` },
  { mark: 'ovulation', label: '预计排卵日', tooltip: `${markTexts.ovulation}，仅供参考` },
];

export function cycleDayOf(date: DateTime, data: CycleData): CycleDay {
  const { estimate, periods, today } = data;
  return {
    date,
    mark: cycleDayMarkFor(date, estimate, periods, today),
    isToday: date.isSameDay(today),
    inStartWindow: estimate.mayStartOn(date),
    dayRecord: data.dayRecordOn(date),
    coveringPeriod: periodOn(date, data),
  };
}

export function cycleDayMarkFor(
  day: DateTime,
  estimate: CycleEstimate,
  periods: readonly CyclePeriod[],
  today: DateTime,
): CycleDayMark {
  // The order of the checks is the precedence: a recorded day stays a period even where the
  // estimate projects one, and a predicted period hides ovulation.
  if (periodOn(day, { periods, today })) return 'period';
  const { currentStart, projectedEnd, ovulationDay } = estimate;
  if (currentStart && projectedEnd && isWithin(day, currentStart, projectedEnd)) return 'predictedPeriod';
  if (estimate.projectedPeriods.some(({ start, end }) => isWithin(day, start, end))) return 'predictedPeriod';
  // Relies on the newest period being first. Days before its start belong to earlier cycles, so
  // the fertile days are cut off there.
  const [latest] = periods;
  if (!ovulationDay || !latest || day.daysSince(latest.start) < 0) return 'none';
  if (day.isSameDay(ovulationDay)) return 'ovulation';
  // An ovulation day of 15 June makes 10 to 14 June and 16 June fertile; the 15th itself was
  // answered above.
  return isWithin(day, ovulationDay.addDays(-5), ovulationDay.addDays(1)) ? 'fertile' : 'none';
}

/** A day in words, for the tooltip and for those who cannot see the marks. */
export function describeCycleDay(day: CycleDay): string {
  const { date, mark, dayRecord, coveringPeriod } = day;
  // Parts that do not apply are false, undefined or an empty text, which the filter below drops.
  // The answer that there was no period is left out on a recorded period day, which it would
  // contradict.
  const said = [
    date.formatDateKey(),
    markTexts[mark],
    day.isToday && '今天',
    day.inStartWindow && '预计开始窗口',
    coveringPeriod?.start.isSameDay(date) && '经期开始',
    coveringPeriod?.end?.isSameDay(date) && '经期结束',
    dayRecord?.menstruating === false && mark !== 'period' && '已记录没来月经',
    dayRecord?.summaryItems.map(({ text }) => text).join('、'),
  ];
  return said.filter(Boolean).join('，');
}

/**
 * Both ends count as within.
 */
function isWithin(day: DateTime, first: DateTime, last: DateTime): boolean {
  return day.daysSince(first) >= 0 && last.daysSince(day) >= 0;
}
