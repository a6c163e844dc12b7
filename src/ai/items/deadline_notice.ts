import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { parseAiDate } from '../dates/tool_dates.ts';
import { readAiTime } from './read_drafts.ts';

/** What a message such as 开发者账号将于2026年3月1日到期 says. */
interface DeadlineNotice {
  readonly date: DateTime;
  /** The date as it is written in the message. */
  readonly dateText: string;
  readonly keyword: string;
}

const longestTitle = 40;
const question = /[？?]|为什么|怎么|如何|是不是|合理|可以吗|能否|能不能/;
const keywords = /到期|截止|失效|过期|停用|下线|续费/;
const explicitDate = /(20\d{2})\s*[-/.年]\s*(\d{1,2})\s*[-/.月]\s*(\d{1,2})\s*日?/;
const tag = /^\s*(?:\[[^\]]{1,30}\]|【[^】]{1,30}】)\s*/;
const salutation = /^(?:尊敬的开发者|尊敬的用户|您好|亲爱的用户)[，,\s]*/;
const link = /https?:\/\/\S+|www\.\S+/gi;

export function findDeadlineNotice(text: string): DeadlineNotice | null {
  const line = onOneLine(text);
  const keyword = keywords.exec(line)?.[0];
  const written = explicitDate.exec(line);
  const date = written && parseAiDate(written.slice(1).join('-'));
  return keyword && date && !question.test(line) ? { date, dateText: written[0], keyword } : null;
}

/** Names what ends on that date: 开发者账号到期. */
export function deadlineNoticeTitle(text: string, dateText: string, keyword: string): string {
  const [sentence = ''] = text.trim().split(/[。；;\n]/);
  const plain = sentence.replace(tag, '').replace(salutation, '').replace(link, '').trim();
  const before = new RegExp(`^(.*?)(?:将于|于)\\s*${escaped(dateText)}[^。；;，,]{0,12}?${escaped(keyword)}`);
  const subject = before
    .exec(plain)?.[1]
    ?.trim()
    .replace(/^(?:您的|您|你在)/, '')
    .replace(/^应用/, '')
    .trim();
  const title =
    subject ?? plain.replace(dateText, '').replace(/将于|于|请立即|请尽快|为保证|为了保证|[，,]+/g, ' ');
  const named = title.includes(keyword) ? title : title.trimEnd() + keyword;
  return onOneLine(named.replace(/[，,。；;：:\s]+$/, ''))
    .slice(0, longestTitle)
    .trimEnd();
}

/** The event of a notice that the service has made nothing of. */
export function deadlineNoticeEvent(text: string): readonly JsonObject[] {
  const notice = findDeadlineNotice(text);
  if (!notice) return [];
  const title = deadlineNoticeTitle(text, notice.dateText, notice.keyword);
  return [{ title, description: onOneLine(text), ...wholeDay(notice.date) }];
}

/** Moves drafts to the date of the notice: the service tends to take the day on which the notice comes instead. */
export function moveDraftsToDeadline(
  drafts: readonly JsonObject[],
  text: string,
  today: DateTime,
): readonly JsonObject[] {
  const notice = findDeadlineNotice(text);
  if (!notice) return drafts;
  return drafts.map(draft => {
    const start = readAiTime(draft.start);
    return start && !start.isSameDay(today) ? draft : { ...draft, ...wholeDay(notice.date) };
  });
}

function wholeDay(date: DateTime): JsonObject {
  const day = date.toIso();
  return { start: day, end: day, allDay: true };
}

function onOneLine(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\/]/g, '\\$&');
}
