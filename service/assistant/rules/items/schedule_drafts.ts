import { looksLikeNotice } from '../../../../src/ai/routing/text_tests.ts';
import { lengthIn } from '../../../../src/ai/understanding/new_fields.ts';
import { corrected } from '../../../../src/ai/words/meant_text.ts';
import { readSaidDates, type SaidDates } from '../../../../src/ai/words/said_dates.ts';
import {
  readReminders,
  reminderAt,
  usualMorning,
  withoutReminders,
} from '../../../../src/ai/words/said_reminders.ts';
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../../../src/base/time/duration.ts';
import { tasks } from '../intention/schedule_requests.ts';
import type { Question } from '../question.ts';
import { sentObjects } from '../sent_data.ts';
import { draftFields } from './draft_fields.ts';
import { readNotice } from './picture_notice.ts';
import { titleOf, withoutCommand } from './said_title.ts';
import { pictureText, wrappedText } from './wrapped_text.ts';

/** The events and todos of a sentence, a list or a notice. */
export function extractSchedule({ typed, now }: Question, { calendarCategories }: JsonObject): object {
  const text = corrected(wrappedText(typed), mostPasted).replace(dottedDay, '$1月$2日');
  // The app knows what to call these, and puts them on their last day.
  if (expiry.test(text)) return { events: [], todos: [] };
  const category = sentObjects(calendarCategories).find(({ name }) => text.includes(`${name}日历`));
  const written = pictureText(typed);
  const notice = written === null ? null : readNotice(written, now);
  const drafts = notice
    ? [{ ...notice, source: text, details: text }]
    : (noticeIn(text, now) ?? readSentences(text, now));
  const read = drafts.map(draft => {
    const isTodo = isTodoMeant(draft, text);
    // A lone draft finds its reminder words anywhere in the text. Of several, each looks in its
    // own source, or one 提醒我 would ring for all.
    return { isTodo, fields: fieldsOf(draft, drafts.length > 1 ? draft.source : text, isTodo) };
  });
  return {
    events: read
      .filter(({ isTodo }) => !isTodo)
      .map(({ fields }) => ({ ...fields, ...(category && { suggestCategoryId: category.id }) })),
    todos: read.filter(({ isTodo }) => isTodo).map(({ fields }) => fields),
  };
}

const mostPasted = 5000;
/** 1.15下午3点 */
const dottedDay = /(?<![\d.])(\d{1,2})\.(\d{1,2})(?=\s*(?:[上下中]午|[早晚]上?|凌晨|\d{1,2}[:点]))/g;
const expiry = /(?:将于|于)\s*20\d\d\s*[-/.年].{3,24}(?:到期|截止|失效|过期|停用|下线|续费)/;

interface Found {
  readonly title: string;
  readonly said: SaidDates;
  /** The part of the text that it was read from. */
  readonly source: string;
  readonly details?: string;
  readonly location?: string | undefined;
}

const labels = '时间|日期|地点|地址|会议室|主题|会议主题|会议名称|活动名称|名称|事项|标题|内容';
/**
 * A value ends before the next label, a full stop, a semicolon or the line end: 时间：周五3点 地点：301
 * gives 周五3点 and 301.
 */
const labelled = new RegExp(
  `(?<label>${labels})\\s*[:：]\\s*(?<value>[^\\n]+?)(?=\\s*(?:[。;；\\n]|$|[,，]?\\s*(?:${labels})\\s*[:：]))`,
  'g',
);

/** 时间：... 地点：... */
function noticeIn(text: string, now: DateTime): readonly Found[] | null {
  const fields = [...text.matchAll(labelled)].map(
    ({ groups }) => [groups?.label ?? '', groups?.value ?? ''] as const,
  );
  const find = (pattern: RegExp) => fields.find(([label]) => pattern.test(label))?.[1];
  const [announced = ''] = announcement.exec(text) ?? [];
  // Without a time label, a line with 定于 or 将于 will do, but just in an announcement.
  const time = find(/时间|日期/) ?? text.split(/[\n。]/).find(line => announced && appointed.test(line));
  const said = time ? readSaidDates(time, now) : null;
  // Null here, or for want of a title, hands the text on to readSentences.
  if (!said?.start) return null;
  const heading = announced ? titleOfAnnouncement(announced, now) : headingOf(text);
  // The heading is empty when the text begins with a label; then 内容 stands in for it.
  const title = find(/主题|名称|事项|标题/) ?? (heading || find(/内容/));
  if (!title) return null;
  return [{ title: title.slice(0, mostTitle), said, source: text, details: text, location: find(/地|室/) }];
}

function headingOf(text: string): string | undefined {
  // What stands before the first label: 【家长会通知】 becomes 家长会.
  return text
    .split(labelled)[0]
    ?.replace(/[【】[\]\s:：,，。]/g, '')
    .replace(/^关于|的?通知$/g, '');
}

/** 关于召开2027年1月家长会的通知 */
const announcement = /^关于.{2,40}的(?:通知|公告)(?=\n)/;
const appointed = /定于|将于/;

function titleOfAnnouncement(announced: string, now: DateTime): string {
  // Leaves 2027年1月家长会, from which titleOf then takes the date.
  const subject = announced.replace(/^关于(?:召开|举办|举行|开展|组织)?|的(?:通知|公告)$/g, '');
  return titleOf(subject, readSaidDates(subject, now).spans);
}

const mostTitle = 40;
/**
 * A piece of which no more than this is left has no title: its date goes to another draft, and
 * without a date it is dropped.
 */
const onlyLabel =
  /^(?:一下|都是|也是|除外|正常|照常|照旧|不用了?|可以|好的?|行|也行|就这样|那个|截止(?:时间|日期|到)?|到期|时间|日期)$/;
/** 您已成功预约, 您的快递 */
const toUser = /^您(?:的|已经?(?:成功)?|成功)?(?=.{3})/;
const greeting = /^(?:大家|各位.{0,6}|您|你们?)好$/;
const longText = 60;
/**
 * The digit guard keeps 3.15 whole, while 3. before a word is cut off.
 */
const listMark = /^\s*(?:[-*•·]|\d{1,2}[.、)）](?!\d)|[（(]\d{1,2}[)）]|[①-⑩])\s*/;
/**
 * A word for a room or building must be followed by what is done there: 在国贸大厦开会 gives 国贸大厦. Before
 * 和, 跟 or 与 any short name will do, as in 在老地方和小李吃饭. 现在 and 正在 are no places.
 */
const place =
  /(?<![现存正])在(?<place>[^,，。\s]{2,20}?(?:[厅室堂楼馆店院校站园吧场]|中心|广场|酒店|大厦|公司|机场|咖啡|\d)(?=[开见吃举召集聚看参上面培喝打碰拍领取办和跟有])|[^,，。\s]{2,10}?(?=[和跟与]))/;

/** 羽毛球 在奥体中心, but not 明天在公司 */
const placeAtEnd =
  /(?<=[一-龥]{2,}(?<![天日周上下中午晚早末]|[周期拜][一二三四五六]|[点半分号]))\s*在(?<place>[^,，。\s在]{2,16}(?:[厅室楼馆店院园场]|中心|广场|大厦|[a-z]?座?\d{3,4}))$/i;

function readSentences(text: string, now: DateTime): readonly Found[] {
  const isPasted = text.length > longText || looksLikeNotice(text);
  const drafts: Found[] = [];
  // A date without a title that fits no earlier draft. It waits for a title without a start, and
  // until there is a draft, later times take their day from it.
  let pending: SaidDates | null = null;
  for (const { piece, isLine } of piecesOf(text)) {
    // The reminder words are cut so that they do not end up in the title; fieldsOf reads them
    // again from the uncut text.
    const plain = withoutCommand(withoutReminders(piece)).replace(toUser, '');
    // 跟小李打球，八点，打两个小时
    const last = drafts.at(-1);
    // A length needs a clock time to count from: 120 minutes after 八点 end at ten. The piece makes
    // no draft of its own.
    const length = last?.said.start && !last.said.allDay ? lengthIn(plain) : null;
    if (last?.said.start && length && length.minutes > 0) {
      const end = last.said.start.add(length.minutes * microsPerMinute);
      drafts[drafts.length - 1] = { ...last, said: { ...last.said, end } };
      continue;
    }
    const location = (place.exec(plain) ?? placeAtEnd.exec(plain))?.groups?.place;
    const words = location ? plain.replace(`在${location}`, '') : plain;
    const previous = drafts.at(-1);
    const said = onDayOf(previous?.said ?? pending, words, now);
    const title = titleOf(words, said.spans);
    // 每周二练琴，一直到六月底
    if (previous?.said.recurrence && said.end && /^(?:一直|直)?到$/.test(title)) {
      // The date ends the series, not the single practice, so it goes to until and the end of said
      // stays.
      const recurrence = previous.said.recurrence.copyWith({ until: said.end.date });
      drafts[drafts.length - 1] = { ...previous, said: { ...previous.said, recurrence } };
      continue;
    }
    // Pasted text is full of sentences that are no appointments, so here a piece without a start
    // makes neither a draft nor a detail.
    if (isPasted && (!said.start || /取消|原定/.test(piece))) continue;
    if (!/[一-龥a-z\d]/i.test(title) || onlyLabel.test(title)) {
      // 明天下午3点，开会 or 开会，明天下午3点
      if (!said.start) continue;
      // One whole day such as 明天. A week starts and ends on different days and does not count.
      const saysDay = said.fields.has('day') && said.allDay && said.end?.isSameDay(said.start);
      const isTimeAlone = !said.allDay && !said.fields.has('day');
      // 周六跟小李打球，八点
      if (previous?.said.start && previous.said.allDay && isTimeAlone) {
        // onDayOf has the day of the previous draft for a time that names none, so said can
        // replace the old dates whole.
        drafts[drafts.length - 1] = { ...previous, said };
        continue;
      }
      // 早八有个讲座，明天
      if (previous?.said.start && !previous.said.fields.has('day') && saysDay) {
        // Taking said itself would lose the clock time of 早八; onDay moves just the day.
        drafts[drafts.length - 1] = { ...previous, said: onDay(previous.said, said.start) };
      } else if (previous && !previous.said.start) {
        // The piece joins the source because isTodoMeant looks there for words such as 截止.
        drafts[drafts.length - 1] = { ...previous, said, source: previous.source + piece };
      } else pending = said;
      continue;
    }
    // In pasted text a time below a line with a day belongs to that line, and the words beside the
    // time are dropped.
    const isTimeOfPrevious = isPasted && previous?.said.allDay && !said.allDay && !said.fields.has('day');
    if (previous && isTimeOfPrevious) drafts[drafts.length - 1] = { ...previous, said };
    else if (said.start || isLine || !previous || (!previous.said.start && tasks.test(title))) {
      const dates = said.start || !pending ? said : pending;
      // 买菜、洗车 become two drafts with the same dates, source and location.
      const titles = isList(title, text) ? title.split('、') : [title];
      drafts.push(
        ...titles.map(each => ({
          title: each,
          said: dates,
          source: piece,
          location,
        })),
      );
      // Cleared even if the title had its own start, so that an old date cannot reach a later
      // title.
      pending = null;
    } else drafts[drafts.length - 1] = withDetail(previous, title);
  }
  // 一刻钟后叫我
  if (drafts.length === 0 && pending?.fields.has('time') && asksToRing.test(text))
    return [{ title: '提醒', said: pending, source: text }];
  // With several drafts the whole text would stand in each, so it is kept as details for a lone
  // one.
  return isPasted && drafts.length === 1 ? drafts.map(draft => ({ ...draft, details: text })) : drafts;
}

/** 10点开会 11点面试 */
const pieceEnd =
  /[;；。!！]+|[,，](?!\s*\d{1,2}(?:日|号))|(?<=(?:\d|[一二两三四五六七八九十])(?:点|[:：]\d\d)[^\s,，]+)\s+(?=(?:[上下中]午|[早晚]上)?(?:\d{1,2}|[一二两三四五六七八九十]{1,3})(?:点|[:：]\d\d))/;

interface Piece {
  readonly piece: string;
  /** One of several. */
  readonly isLine: boolean;
}

function piecesOf(text: string): readonly Piece[] {
  const lines = text.split('\n').filter(line => line.trim() !== '');
  // The first part of a line may be a draft without a date; what follows a comma is rather a
  // detail of it. Pieces that only ask for a reminder fall out here.
  return lines.flatMap(line =>
    line
      .replace(listMark, '')
      .split(pieceEnd)
      .map((part, index) => ({ piece: part.trim(), isLine: index === 0 && lines.length > 1 }))
      .filter(({ piece }) => withoutReminders(piece).trim() !== '' && !greeting.test(piece)),
  );
}

/**
 * Start and end move by the same number of days, so clock times and length stay. Adding 'day'
 * keeps a later lone day from moving the draft again.
 */
function onDay(said: SaidDates, day: DateTime): SaidDates {
  const days = said.start ? day.daysSince(said.start) : 0;
  return {
    ...said,
    start: said.start?.addDays(days) ?? null,
    end: said.end?.addDays(days) ?? null,
    fields: new Set([...said.fields, 'day']),
  };
}

/** 下午3点看牙医 after 明天9点开会 is tomorrow, too. */
function onDayOf(previous: SaidDates | null, words: string, now: DateTime): SaidDates {
  const said = readSaidDates(words, now);
  const { start, end, fields } = said;
  const day = previous?.start;
  // 周三 after 下周 is in that week, 这周三 and 明天 are not.
  const isInWeek =
    previous?.allDay &&
    day &&
    previous.end?.daysSince(day) === 6 &&
    /(?<![这本上])(?:周|星期|礼拜)[一二三四五六日天]/.test(words);
  // If that week starts on the 12th, a Monday, and 周三 was read as the 7th, seven days more give
  // the 14th.
  if (isInWeek && start?.isBefore(day) && end && !said.recurrence)
    return { ...said, start: start.addDays(7), end: end.addDays(7) };
  if (!day || !start || !end || fields.has('day') || said.recurrence) return said;
  const days = day.daysSince(start);
  // After a draft of today, a time that was read as tomorrow stays there: days is -1. After one of
  // tomorrow, a time read as today moves by 1.
  return days <= 0 && day.isSameDay(now)
    ? said
    : { ...said, start: start.addDays(days), end: end.addDays(days) };
}

/** 添加日程：甲、乙、丙, 买菜、洗车, but not 和小李、小王吃饭. */
function isList(title: string, text: string): boolean {
  const items = title.split('、');
  const areShort = items.length > 1 && items.every(item => item.length > 0 && item.length < 9);
  // Length alone cannot tell: 和小李、小王吃饭 splits into two short parts as well.
  return (
    areShort && (items.every(item => tasks.test(item)) || (/日程[:：]/.test(text) && !/[和跟与]/.test(title)))
  );
}

function withDetail(draft: Found, text: string): Found {
  // 在三号会议室 matches the first form and 三号会议室 the second. The default puts either into location,
  // which replaces an earlier place; other text is added to the details.
  const [, named, location = named] =
    /^(?:地[点址][:：是在]?|在(?=.{1,12}[行院校园场厅室楼馆店家站口]$))(.+)$|^(.{1,15}(?:[厅室楼馆店]|楼[a-z]?\d+室?|中心|广场|酒店|大厦))$/.exec(
      text,
    ) ?? [];
  if (location) return { ...draft, location };
  return { ...draft, details: [draft.details, text].filter(Boolean).join('，') };
}

const errands =
  /^(?:交|还|收|缴|付|充|寄|取|退|买|订|报名|提交|发|续|领)|(?:交|买|还|付|发|写|做|办)(?:了|完|好)$/;
const asksForTodo = /待办|任务|todo/i;
const asksToRing = /提醒|闹钟|[叫喊]我/;

/** What has a time is an appointment; what is only due on a day, or some day, is to be done. */
function isTodoMeant({ said, title, source }: Found, text: string): boolean {
  if (!said.start || asksForTodo.test(text)) return true;
  if (!said.allDay || said.recurrence || /日程|日历/.test(text)) return false;
  return errands.test(title) || /前|截止|提醒我|记得|别忘|不要忘/.test(source);
}

/** What asks for a reminder may stand apart from the thing itself: 明天3点开会，提前10分钟提醒我. */
function fieldsOf({ title, said, details, location }: Found, words: string, isTodo: boolean): JsonObject {
  const { end, allDay, recurrence } = said;
  // 国庆前, 这周
  const start = isTodo && allDay ? end : said.start;
  const usual = reminderAt(allDay ? usualMorning : 0);
  // The usual reminder stands in when 提醒我 is said without a time for it. Without such words
  // reminders stays undefined.
  const reminders = asksToRing.test(words) ? (readReminders(words, said) ?? [usual]) : undefined;
  return draftFields({ title, details, location, start, end, allDay, reminders, recurrence });
}
