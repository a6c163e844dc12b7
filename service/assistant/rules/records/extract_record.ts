/*
 * Reads from a sentence which trackers get a record, with what amount and for what moment. The
 * text is cut into pieces; each loses its dates, and the rest gives the tracker, the amount and
 * whether something was merely checked off. Earlier records of the same tracker lend their unit
 * and type. A piece without a tracker, or with neither amount nor check-in, drops out, and if none
 * is left the result is undefined.
 */
import { countOf, readSpans } from '../../../../src/ai/words/named_spans.ts';
import { readSaidDates, timeText } from '../../../../src/ai/words/said_dates.ts';
import { withoutSpans } from '../../../../src/ai/words/without_spans.ts';
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import { textForm } from '../../../../src/base/text/stored_values.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { commonLength } from '../common_length.ts';
import { spending } from '../intention/item_requests.ts';
import { withoutCommand } from '../items/said_title.ts';
import type { Question } from '../question.ts';
import { sentList, sentObjects } from '../sent_data.ts';

/** What people say of it, and what the tracker may be called. The first of its names is that of a new one. */
const habits: readonly (readonly [words: RegExp, names: readonly string[]])[] = [
  [/跑/, ['跑步', '晨跑', '夜跑']],
  [/游/, ['游泳']],
  [/骑/, ['骑行', '骑车']],
  [/走|步(?!骤)/, ['步数', '走路', '散步']],
  [/睡/, ['睡眠']],
  [/血压/, ['血压']],
  [/咖啡/, ['咖啡', '喝咖啡']],
  [/喝/, ['喝水', '饮水']],
  [/背.{0,4}单词|英语/, ['英语学习', '背单词']],
  [/读|看了?.{0,4}书/, ['阅读', '读书']],
  [/冥想/, ['冥想']],
  [/健身|俯卧撑|深蹲|仰卧起坐|平板支撑|力量/, ['健身', '运动']],
  [/[重称].{0,9}(?:斤|公斤|千克|kg)/, ['体重']],
  [/工资|收入|赚|奖金|稿费|到账|进账|收(?:了|到)/, ['收入', '记账']],
  [/瘦|胖/, ['体重']],
  [/买菜/, ['买菜', '支出', '消费', '记账', '花销']],
  [new RegExp(`${spending}|[元块¥￥]|花了|付了`), ['支出', '消费', '记账', '花销', '开销']],
];

const numbers = String.raw`\d+(?:\.\d+)?(?:/\d+)?|[零一二两三四五六七八九十百半]+`;
/**
 * The first alternative that fits is taken, so 个半?小时 has to stand before 个: otherwise 两个小时 would
 * be two of 个.
 */
const units =
  '公里|千米|km|米|步|圈|趟|层|个半?小时|小时|分钟|杯|毫升|ml|升|瓶|碗|片|粒|根|支|公斤|千克|kg|斤|克|厘米|cm|元|块钱?|页|章|集|次|组|个|大?卡|度|℃|%';
/**
 * The rest is a single digit or 半 right after the unit. The lookahead keeps 3杯250毫升 apart: the 2
 * is followed by another digit, so it is not taken for a tenth of 3杯.
 */
const amount = new RegExp(`(?<value>${numbers})\\s*(?<unit>${units})(?<rest>\\d(?!\\d)|半)?`, 'i');
const bareAmount = /(?<value>\d+(?:\.\d+)?(?:\/\d+)?)/;

/** Records of trackers, of which each says a number, or that something was done. */
export function extractRecord({ text, now }: Question, body: JsonObject): object | undefined {
  const trackers = sentList(body.recordCategoryData).map(String);
  const earlier = sentObjects(body.recordData);
  const pieces = text.split(/[,，。;；\n]+|(?<=\d(?:公里|公斤|元|块|杯|步|分钟|小时))(?:和|还有)/);
  // The first day named anywhere serves the pieces that name none: in 昨天跑步5公里，喝水3杯 the water is of
  // yesterday too.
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
  // The dates go before the amount is looked for, since their digits could be taken for it.
  const words = withoutSpans(text, days);
  const isCheckIn = /打卡|签到|[了过完]$/.test(words);
  // Many sentences end in 了, so a piece that says an amount does not count as a check-in when the
  // tracker is chosen.
  const name = trackerFor(words, isCheckIn && !readAmount(words), trackers);
  const known = earlier.filter(record => record.name === name);
  // The unit of the first known record decides which amount is meant when the piece says several.
  const found = readAmount(words, textForm(known[0]?.unit) ?? '');
  if (!name || (!found && !isCheckIn)) return null;
  const type = known.find(record => textForm(record.type) && words.includes(String(record.type)))?.type;
  const isMoney = found?.unit === '元' || /支出|消费|记账|花销|开销/.test(name);
  const usualUnit = isMoney ? '元' : (textForm(known[0]?.unit) ?? '');
  // 午饭花了35元 gives the desc 午饭, the value 35 and the unit 元. A unit that only has another name is
  // written as before: 公斤 becomes kg where the tracker has kg. A check-in without an amount leaves
  // value and unit empty.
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
  // matchAll throws on a pattern without the global flag, so it gets a global copy.
  const all = [...text.matchAll(new RegExp(amount, 'gi'))].map(({ groups }) => groups);
  const exact = all.find(each => usualUnit !== '' && sameUnit(each?.unit, usualUnit));
  const found =
    exact ?? all.find(each => /\d/.test(each?.value ?? '')) ?? all[0] ?? bareAmount.exec(text)?.groups;
  if (!found) return null;
  // The 半 of 个半小时 goes from the unit because amountOf adds it to the number. A lone 个 leaves the
  // unit empty.
  return { value: amountOf(found), unit: found.unit?.replace(/^块钱?$/, '元').replace(/^个半?/, '') ?? '' };
}

const unitNames: Readonly<Record<string, string>> = {
  毫升: 'ml',
  公斤: 'kg',
  千克: 'kg',
  千米: '公里',
  km: '公里',
};

/**
 * Compares names and converts nothing: 毫升 equals ml, but 斤 and 公斤 stay different.
 */
function sameUnit(unit = '', other: string): boolean {
  return (unitNames[unit] ?? unit) === (unitNames[other] ?? other);
}

function amountOf({ value = '', unit = '', rest }: Readonly<Record<string, string | undefined>>): string {
  // A pair such as 120/80 stays text, as Number would make NaN of it.
  if (value.includes('/')) return value;
  const number = value === '半' ? 0.5 : /\d/.test(value) ? Number(value) : countOf(value);
  // 56块3, 两个半小时, 5公里半
  const more = rest === '半' || unit.startsWith('个半') ? 0.5 : rest ? Number(rest) / 10 : 0;
  // 56块3 is 56 + 3 / 10 = 56.3, 两个半小时 is 2 + 0.5 = 2.5, and 5公里半 is 5.5.
  return String(number + more);
}

/** The one that the text names, else one for what was done. */
export function trackerFor(
  text: string,
  isCheckIn: boolean,
  trackers: readonly string[],
): string | undefined {
  // The first habit that fits counts, so the order of the table matters: 喝咖啡 has to meet 咖啡 before
  // 喝.
  const [words, names = []] = habits.find(([pattern]) => pattern.test(text)) ?? [];
  // One shared character is too little unless the tracker's name has no more than that. The half
  // point decides between equal shares: for a check-in 跑步打卡 beats 跑步, and for an amount it is the
  // other way round.
  const shares = trackers.map(tracker => {
    const name = tracker.toLowerCase().replace(/打卡|记录|追踪/g, '');
    const share = Math.max(commonLength(name, text), ...names.map(each => commonLength(each, name)));
    const isKind = tracker.includes('打卡') === isCheckIn;
    return share > 1 || (share === 1 && name.length === 1) ? share + (isKind ? 0.5 : 0) : 0;
  });
  const best = Math.max(0, ...shares);
  if (best > 0) return trackers[shares.indexOf(best)];
  // No tracker fits, so a new one is named: after the body value in the text, else after the
  // habit. Without either there is no record.
  const [body] = /体重|身高|血压|血糖|心率|体温|步数|腰围|体脂|睡眠|胎动|尿酸/.exec(text) ?? [];
  return body ?? (words ? names[0] : undefined);
}

/** 昨晚 and 早上8点 are over; without such words it is now. */
function momentOf(text: string, day: DateTime | undefined, now: DateTime): DateTime {
  // Only the clock time is taken from this reading, so 昨晚 may be read as 今晚; the day itself comes
  // from the caller.
  const { start, fields } = readSaidDates(text.replace(/^昨/, '今'), now);
  // A record cannot lie ahead: a later day becomes today, and a later time becomes now. A past day
  // without a time gets noon.
  const date = day && !day.isAfter(now) ? day : now.date;
  if (start && fields.has('time')) {
    const time = date.with({ hour: start.hour, minute: start.minute });
    return time.isAfter(now) ? now : time;
  }
  return date.isSameDay(now) ? now : date.with({ hour: 12 });
}
