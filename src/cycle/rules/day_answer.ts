import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { type CycleData, periodOn } from './cycle_data.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { CyclePeriod, greatestGap } from './cycle_period.ts';
import { periodLengthRange } from './cycle_settings.ts';
import { isIntegerWithin } from './cycle_values.ts';
import { lastKnownDay } from './open_end.ts';

type AnsweredData = Omit<CycleData, 'dayRecordOn'>;
type FingerprintedData = Pick<CycleData, 'periods' | 'dayRecords' | 'currentSettings'>;

/** The changes that an answer to 这一天来月经了吗？ brings. The user is asked first where dates of a period change. */
export interface CycleDayAnswerPlan {
  readonly date: DateTime;
  readonly answer: boolean;
  /** Tells from which data the plan was made. */
  readonly fingerprint: string;
  /** The period that changes, or goes when there is no new one. */
  readonly oldPeriod: CyclePeriod | null;
  readonly newPeriod: CyclePeriod | null;
  /** What the user is asked. Null when there is nothing to ask. */
  readonly dialogTitle: string | null;
  readonly dialogMessage: string | null;
  readonly confirmLabel: string;
}

type PeriodChange = Omit<CycleDayAnswerPlan, 'date' | 'answer' | 'fingerprint'>;

const noChange: PeriodChange = {
  oldPeriod: null,
  newPeriod: null,
  dialogTitle: null,
  dialogMessage: null,
  confirmLabel: '确认修改',
};

export function buildAnswerPlan(day: DateTime, answer: boolean, data: AnsweredData): CycleDayAnswerPlan {
  const date = day.date;
  if (date.daysSince(data.today) > 0 || date.year < 1900) {
    throw new RefusedChangeError('请选择已经发生的日期');
  }
  const length = data.currentSettings.periodLength;
  if (!isIntegerWithin(length, periodLengthRange.least, periodLengthRange.most)) {
    throw new RefusedChangeError('经期长度无效');
  }
  const period = periodOn(date, data);
  const isAnswered = answer === (period !== null);
  const change = isAnswered ? noChange : period ? leaveOut(date, period, data) : takeIn(date, data);
  return { date, answer, fingerprint: cycleAnswerFingerprint(data), ...change };
}

/** A text by which one sees whether the data are still those that a plan was made from. */
export function cycleAnswerFingerprint({ periods, dayRecords, currentSettings }: FingerprintedData): string {
  return JSON.stringify({
    periods: [...periods].sort((a, b) => compareTexts(a.uuid, b.uuid)).map(period => period.toJson()),
    period_length: currentSettings.periodLength,
    no_dates: noDaysOf(dayRecords)
      .map(day => day.formatDateKey())
      .sort(compareTexts),
  });
}

/**
 * The records that change with an answer: that of the answered day, and those that were answered before and lie in the
 * period that changes. The period decides what holds of them now.
 */
export function daysAfterAnswer(
  { date, answer, oldPeriod, newPeriod }: CycleDayAnswerPlan,
  { dayRecords, today }: Pick<CycleData, 'dayRecords' | 'today'>,
): readonly CycleDayRecord[] {
  const answered = dayRecords.find(record => record.date.isSameDay(date)) ?? new CycleDayRecord({ date });
  const others = dayRecords.flatMap(record => {
    if (record === answered || record.menstruating === null) return [];
    const isInNew = newPeriod?.contains(record.date, today) === true;
    const isConcerned = isInNew || oldPeriod?.contains(record.date, today) === true;
    return isConcerned && record.menstruating !== isInNew ? record.withMenstruating(isInNew) : [];
  });
  return [...others, answered.withMenstruating(answer)];
}

/** Plans the answer 否 on a day of a period. */
function leaveOut(date: DateTime, period: CyclePeriod, data: AnsweredData): PeriodChange {
  const { start } = period;
  const day = monthDayText(date);
  if (!date.isSameDay(start)) {
    const last = lastKnownDay(period, data);
    const end = last.isBefore(date) ? last : date.addDays(-1);
    return {
      oldPeriod: period,
      newPeriod: period.copyWith({ end }),
      dialogTitle: '这次经期已经结束？',
      dialogMessage: `选择“否”后，${monthDayText(end)}将成为这次经期的最后一天，${monthDayText(end.addDays(1))}起不再标记为经期。已填写的感受和备注会保留。`,
      confirmLabel: '确认结束',
    };
  }
  if (date.isSameDay(period.lastDay(data.today))) {
    return {
      oldPeriod: period,
      newPeriod: null,
      dialogTitle: '这一天没有来月经？',
      dialogMessage: `将取消${day}的这次经期标记。当天的感受和备注会保留。`,
      confirmLabel: '确认没来',
    };
  }
  const next = date.addDays(1);
  return {
    oldPeriod: period,
    newPeriod: period.copyWith({ start: next }),
    dialogTitle: '调整这次经期的开始日期？',
    dialogMessage: `已记录从${monthDayText(start)}开始。选择“否”后，开始日期将改为${monthDayText(next)}。当天的感受和备注会保留。`,
    confirmLabel: '确认修改',
  };
}

/** Plans the answer 是 on a day outside all periods: it joins one that is near, or begins a new one. */
function takeIn(date: DateTime, data: AnsweredData): PeriodChange {
  const { periods, today } = data;
  const end = usualEnd(date, data);
  const near = periods
    .map(period => ({ period, gap: gapBetween(date, period, today) }))
    .filter(
      ({ period, gap }) =>
        gap <= greatestGap || (date.isBefore(period.start) && end.daysSince(period.start) >= 0),
    )
    .sort((a, b) => a.gap - b.gap || a.period.start.daysSince(b.period.start))[0]?.period;
  return near ? joinTo(near, date, today) : beginPeriod(date, end, data);
}

/**
 * The day on which a period that begins on this day ends as a rule: before the next day on which the user has said 否.
 */
function usualEnd(date: DateTime, { dayRecords, currentSettings }: AnsweredData): DateTime {
  const last = date.addDays(currentSettings.periodLength - 1);
  return noDaysOf(dayRecords).reduce(
    (end, day) => (day.isAfter(date) && !day.isAfter(end) ? day.addDays(-1) : end),
    last,
  );
}

function gapBetween(date: DateTime, period: CyclePeriod, today: DateTime): number {
  return date.isBefore(period.start) ? period.start.daysSince(date) : date.daysSince(period.lastDay(today));
}

function joinTo(period: CyclePeriod, date: DateTime, today: DateTime): PeriodChange {
  const day = monthDayText(date);
  const start = monthDayText(period.start);
  if (date.isBefore(period.start)) {
    return {
      oldPeriod: period,
      newPeriod: period.copyWith({ start: date }),
      dialogTitle: '提前这次经期的开始日期？',
      dialogMessage: `已记录${start}开始来月经。要将开始日期提前到${day}吗？${day}至${start}会归入同一次经期。`,
      confirmLabel: '确认修改',
    };
  }
  return {
    oldPeriod: period,
    newPeriod: period.copyWith({ end: date }),
    dialogTitle: '延长这次经期？',
    dialogMessage: `已记录的这次经期结束于${monthDayText(period.lastDay(today))}。要将最后一天改为${day}吗？中间的日期也会标记为经期。`,
    confirmLabel: '确认修改',
  };
}

function beginPeriod(date: DateTime, end: DateTime, { currentSettings, today }: AnsweredData): PeriodChange {
  const hasEnded = end.isBefore(today);
  const begun: PeriodChange = {
    oldPeriod: null,
    newPeriod: new CyclePeriod({ start: date, end: hasEnded ? end : null }),
    dialogTitle: null,
    dialogMessage: null,
    confirmLabel: '确认这段日期',
  };
  if (date.isSameDay(today)) return begun;
  const day = monthDayText(date);
  const days = end.daysSince(date) + 1;
  return {
    ...begun,
    dialogTitle: '补记这次经期？',
    dialogMessage: hasEnded
      ? `将补记${day}至${monthDayText(end)}，共 ${days} 天（通常经期 ${currentSettings.periodLength} 天）。请确认这段时间都在经期；实际日期不同时，可取消后通过“补记经期”填写起止日期。`
      : `将从${day}至今天标记为同一次经期，并保留“进行中”状态。请确认这段时间都在经期；若已经结束，可取消后填写实际起止日期。`,
  };
}

function noDaysOf(dayRecords: AnsweredData['dayRecords']): readonly DateTime[] {
  return dayRecords.filter(({ menstruating }) => menstruating === false).map(({ date }) => date);
}
