import type { JsonObject } from '../../../base/text/json_object.ts';
import { textForm } from '../../../base/text/stored_values.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { unitOf } from '../../../trackers/figures/units.ts';
import { trackerFor } from '../../records/tracker_for.ts';
import { countOf, readSpans } from '../../words/named_spans.ts';
import { readSaidDates, timeText } from '../../words/said_dates.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { withoutCommand } from '../items/said_title.ts';
import type { Question } from '../question.ts';
import { sentList, sentObjects } from '../sent_data.ts';

export const numbers = String.raw`\d+(?:\.\d+)?(?:/\d+)?|[零一二两三四五六七八九十百半]+`;
export const units =
  '公里|千米|km|米|步|圈|趟|层|个半?小时|小时|个钟|分钟|杯|毫升|ml|升|瓶|碗|片|粒|根|支|公斤|千克|kg|斤|克|厘米|cm|元|块钱?|页|章|集|次|组|局|个|大?卡|度|℃|%';
const amount = new RegExp(`(?<value>${numbers})\\s*(?<unit>${units})(?<rest>\\d(?!\\d)|半)?`, 'i');
const bareAmount = /(?<value>\d+(?:\.\d+)?(?:\/\d+)?)/;

/** 高压142，低压90 */
const bloodPressure = /(?<=压\D{0,4})(\d{2,3})(?:,?低压\D?|[,、到比])(\d{2,3})(?!\d)/;

/** Records of trackers, of which each says a number, or that something was done. */
export function extractRecord({ text, now }: Question, body: JsonObject): object | undefined {
  const trackers = sentList(body.recordCategoryData).map(String);
  const earlier = sentObjects(body.recordData);
  const pieces = text
    .replace(bloodPressure, '$1/$2')
    .split(/[,，。;；\n]+|(?<=\d(?:公里|公斤|元|块|杯|步|分钟|小时))(?:和|还有)/);
  const [day] = readSpans(text, now.date, true);
  const records = pieces.flatMap(
    piece => readRecord(withoutCommand(piece), { now, day: day?.first, trackers, earlier }) ?? [],
  );
  return records.length > 0 ? { records } : undefined;
}

interface RecordContext {
  readonly now: DateTime;
  /** That the whole text names. */
  readonly day: DateTime | undefined;
  readonly trackers: readonly string[];
  readonly earlier: readonly JsonObject[];
}

function readRecord(text: string, { now, day, trackers, earlier }: RecordContext): object | null {
  const days = readSpans(text, now.date, true);
  const words = withoutSpans(text, [...days, ...readSaidDates(text, now).spans]);
  const isCheckIn = /打卡|签到|[了过完]$/.test(words);
  const name = trackerFor(words, isCheckIn && !readAmount(words), trackers);
  const known = earlier.filter(record => record.name === name);
  const found = readAmount(words, textForm(known[0]?.unit) ?? '');
  if (!name || (!found && !isCheckIn)) return null;
  const type = known.find(record => textForm(record.type) && words.includes(String(record.type)))?.type;
  const isMoney = found?.unit === '元' || /支出|消费|记账|花销|开销/.test(name);
  const usualUnit = isMoney ? '元' : (textForm(known[0]?.unit) ?? '');
  return {
    name,
    record_at: timeText(momentOf(text, days[0]?.first ?? day, now)),
    type: type ?? '',
    desc: isMoney ? (words.split(/\d|花了|用了/)[0]?.replace(/[了是:：]+$/, '') ?? '') : '',
    value: found?.value ?? '',
    unit: found ? (sameUnit(found.unit, usualUnit) ? usualUnit : found.unit || usualUnit) : '',
  };
}

interface Amount {
  readonly value: string;
  /** Empty when none is said. */
  readonly unit: string;
}

/** Of 一杯水250毫升 the one that is measured as before, else the one in digits. */
export function readAmount(text: string, usualUnit = ''): Amount | null {
  const all = [...text.matchAll(new RegExp(amount, 'gi'))].map(({ groups }) => groups);
  const exact = all.find(each => usualUnit !== '' && sameUnit(each?.unit, usualUnit));
  const found =
    exact ?? all.find(each => /\d/.test(each?.value ?? '')) ?? all[0] ?? bareAmount.exec(text)?.groups;
  if (!found) return null;
  return { value: amountOf(found), unit: found.unit?.replace(/^块钱?$/, '元').replace(/^个半?/, '') ?? '' };
}

function sameUnit(unit = '', other: string): boolean {
  const [own, known] = [unitOf(unit), unitOf(other)];
  return own.kind === known.kind && own.size === known.size;
}

function amountOf({ value = '', unit = '', rest }: Readonly<Record<string, string | undefined>>): string {
  if (value.includes('/')) return value;
  const number = value === '半' ? 0.5 : /\d/.test(value) ? Number(value) : countOf(value);
  // 56块3, 两个半小时, 5公里半
  const more = rest === '半' || unit.startsWith('个半') ? 0.5 : rest ? Number(rest) / 10 : 0;
  return String(number + more);
}

/** 昨晚 and 早上8点 are over; without such words it is now. */
function momentOf(text: string, day: DateTime | undefined, now: DateTime): DateTime {
  const { start, fields } = readSaidDates(text.replace(/^昨/, '今'), now);
  const date = day && !day.isAfter(now) ? day : now.date;
  if (start && fields.has('time')) {
    const time = date.with({ hour: start.hour, minute: start.minute });
    return time.isAfter(now) ? now : time;
  }
  return date.isSameDay(now) ? now : date.with({ hour: 12 });
}
