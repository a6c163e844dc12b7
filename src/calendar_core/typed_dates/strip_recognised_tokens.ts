import { separators } from './plain_text.ts';
import type { RecognisedSpan } from './recognise_date_text.ts';

/**
 * Begins with another time that was not read: 早上8点和晚上8点吃药, 7、9、11号值班, 周三或周四见面. The title keeps both, since one alone
 * would make no sense.
 */
const anotherTime =
  /^\s*(?:[和或及与、/]\s*(?:凌晨|早|[上中下]午|傍晚|晚|夜|(?:\d{1,2}、)*\d{1,2}[:：点月日号]|下*(?:周|星期|礼拜)[一二三四五六日天]|[明后]天)|(?:早|晚)上?\d{1,2}[:：点]|[,，]\s*(?:[上下]午)?\d{1,2}[:：点])/;

/** Finds what is left over where words were taken from the beginning: 明天的会议, 明天去医院, but 去吃火锅 and 在家休息. */
const leading =
  /^[\s,，.。、:：;；!！)）\]】\-_/~]*(?:的(?![士确])|去(?![年留皮渍黑死痘痣趟一过不了哪世掉除吃喝看买卖接送拿取领办参玩打做见学找爬跑游逛滑钓唱听剪洗拜扫交签退换还借寄体面露烧上])|在(?![家外线职岗校编建读]))?\s*/;

/** Finds what is left over where words were taken from the end: 会议改到周五, 发布会推迟到周五. */
const trailing =
  /\s*(?:(?:[改调挪移换定约放]|安排)[到在于]|(?<![修批整])改[成为至]?|(?<=推迟|延[期迟]|顺延|提前|截止)到|(?<![现存正])在|(?<!目)的)?[\s,，、:：;；(（[【\-_/~]*$/;

/** A title that needs the time at its end: 加班到10点 is more than 加班, and 把会议挪到后天 no sentence without 后天. */
const untilThen = /(?<!延期|[改定约排放迟延前止调挪移换直签报收])到\s*$|[把从].*[改调挪移延换迟]到/;

/** The title without the words about its date at both ends. Those in its middle stay, and a title of nothing else. */
export function stripRecognisedTokens(text: string, spans: readonly RecognisedSpan[]): string {
  let start = 0;
  let end = text.length;
  for (const [index, span] of spans.entries()) {
    const unread = text.slice(span.end, spans[index + 1]?.start);
    if (!separators.test(text.slice(start, span.start)) || anotherTime.test(unread)) break;
    start = span.end;
  }
  for (const span of spans.toReversed()) {
    const isEndOfSomething = untilThen.test(text.slice(0, span.start));
    if (span.start < start || isEndOfSomething || !separators.test(text.slice(span.end, end))) break;
    end = span.start;
  }
  let title = text.slice(start, end);
  if (start > 0) title = title.replace(leading, '');
  if (end < text.length) title = title.replace(trailing, '');
  return separators.test(title) ? text.trim() : title.replace(/\s+/g, ' ').trim();
}
