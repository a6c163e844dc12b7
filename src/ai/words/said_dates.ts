import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { inZone, typedDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { missingDayIn } from '../../calendar_core/typed_dates/missing_day.ts';
import {
  type DateField,
  type RecognisedSpan,
  recogniseDateText,
} from '../../calendar_core/typed_dates/recognise_date_text.ts';
import { mostRead } from './meant_text.ts';
import { readSpans } from './named_spans.ts';

/** What a request says of when something is. */
export interface SaidDates {
  /** Null when it says nothing of it. */
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  /** A day is named, or several, and no time. */
  readonly allDay: boolean;
  readonly recurrence: RecurrenceRule | null;
  /** The words that say so. */
  readonly spans: readonly RecognisedSpan[];
  readonly fields: ReadonlySet<DateField>;
  /** 3点, which may be in the morning or in the afternoon. */
  readonly isBareHour: boolean;
}

/** What says more of a time than its hour. */
const surerTime = /早|晨|[上中下]午|傍晚|晚|夜|(?<!\d)0\d|小时|分钟|刻钟/;

/** Unlike what is typed into a form, which is seen at once: nobody means 3 o'clock in the morning. */
export function readSaidDates(typed: string, now: DateTime): SaidDates {
  const text = typed.slice(0, mostRead);
  // 2月30日 is not the 30th of another month.
  if (missingDayIn(text, now) !== null) return nothingSaid;
  const daily = readDaily(text, now);
  if (daily) return daily;
  const recognised = recogniseDateText(text, now);
  const { result, spans } = recognised;
  const fields = new Set(spans.flatMap(span => span.fields));
  // 旧金山时间10点 is the same moment on the device's clock.
  const { start, end, recurrence } = inZone(typedDates(recognised), null);
  if (!start || !end) return namedDays(text, now);

  const words = spans.map(span => text.slice(span.start, span.end)).join(' ');
  const isBareHour = fields.has('time') && !fields.has('zone') && start.hour < 13 && !surerTime.test(words);
  const allDay = result.allDay || !(fields.has('time') || recurrence);
  const isOnNamedDay = allDay || fields.has('day') || recurrence !== null;
  const later = hoursLater(start, isBareHour, isOnNamedDay ? null : now);
  return {
    start: start.with({ hour: start.hour + later }),
    end: allDay ? end.date : end.with({ hour: end.hour + later }),
    allDay,
    // The calendar of such a rule is lost on the way to the app.
    recurrence: result.specialData ? null : recurrence,
    spans,
    fields,
    isBareHour,
  };
}

/** 下周每天早上7点 ends with that week. 周一到周五每天 is each week. */
function readDaily(text: string, now: DateTime): SaidDates | null {
  const days = readSpans(text, now.date).find(({ end }) => text.startsWith('每天', end));
  if (!days?.last.isAfter(now) || /^(?:周|星期|礼拜)/.test(text.slice(days.start))) return null;
  const { start: from, end: until, first, last } = days;
  const others = text.slice(0, from) + ' '.repeat(until - from) + text.slice(until);
  const said = readSaidDates(others, first.isAfter(now) ? first : now);
  if (!said.start || !said.recurrence) return null;
  return {
    ...said,
    recurrence: said.recurrence.copyWith({ count: last.daysSince(said.start) + 1 }),
    spans: [{ start: from, end: until, kind: 'datetime', fields: ['day'] }, ...said.spans],
    fields: new Set([...said.fields, 'day']),
  };
}

/** Without a day, what is over by now comes in the evening or tomorrow. */
function hoursLater(start: DateTime, isBareHour: boolean, now: DateTime | null): number {
  const isAfternoon = isBareHour && start.hour > 0 && start.hour < 7;
  const hours = isAfternoon ? 12 : 0;
  const isToCome = (later: number) => !now || start.with({ hour: start.hour + later }).isAfter(now);
  if (isToCome(hours)) return hours;
  return isBareHour && start.hour < 9 && isToCome(12) ? 12 : hours + 24;
}

const nothingSaid: SaidDates = {
  start: null,
  end: null,
  allDay: false,
  recurrence: null,
  spans: [],
  fields: new Set(),
  isBareHour: false,
};

/** 国庆期间, 下周, 月底前: what no title is read for. */
function namedDays(text: string, now: DateTime): SaidDates {
  // 生日前一天 is no day before today.
  const span = readSpans(text, now.date).find(({ start }) => text.charAt(start) !== '前');
  if (!span) return nothingSaid;
  const { first, last, start, end } = span;
  return {
    ...nothingSaid,
    start: first,
    end: last,
    allDay: true,
    spans: [{ start, end, kind: 'datetime', fields: ['day'] }],
    fields: new Set(['day'] as const),
  };
}

/** As the app reads times: without a zone, on the user's clock. */
export function timeText(moment: DateTime): string {
  return moment.asWall().toIso().slice(0, 19);
}
