import { separators } from '../../../calendar_core/typed_dates/plain_text.ts';
import type { RecognisedSpan } from '../../../calendar_core/typed_dates/recognise_date_text.ts';
import { stripRecognisedTokens } from '../../../calendar_core/typed_dates/strip_recognised_tokens.ts';
import { withoutCommand } from '../../words/commands.ts';
import { withoutSpans } from '../../words/without_spans.ts';

/** Words that are no part of a title: what stood beside the date, as in 周五（1月8日）14:00, or was said around it. */
const leftOver = /^(?:[（(][^）)]{1,12}[）)]|\d{1,2}[:：]\d\d|\s)+|^(?:我?要|需要|打算|有一?个)(?=[一-龥].)/;

/** A verb after the day says what is done to the thing before it: 尾款周一收. */
const doneToIt = /^(?:要|得|该)?(?<verb>[收付交还取寄买办缴领退订发做写洗修续])$/;
/** A thing and what is done to it: 把机票买了. */
const doneTo = /^把(?<thing>.{1,12}?)(?<verb>[一-龥])(?:了|掉|好|完)$/;
/** A thing and what has to be remembered of it: 高铁票记得买. */
const remembered = /^(?<thing>.{2,12}?)(?:记得|别忘了?)(?<verb>[买带拿交取寄还订退洗充缴])$/;
/** 一下 between verb and thing says nothing: 约一下牙医. */
const casual = /(?<=^[一-龥])一下(?=[一-龥])(?!午)/;

/** Before the day there may also be who does it: 老王下周一还. */
const somebody =
  /^(?:[和跟与约陪带给].+|.{0,4}[要得在]|[老小]?[一-龥]|[^的]{1,3}[总哥姐工]|孩子|宝宝|儿子|女儿|老[公婆]|公司|部门)$/;
const alternative = /^\s*[和或及与、/]/;
/** Words that belong to the date: 本小区将于周六停水. In 关于周六的会 they do not. */
const beforeDate = /(?:兹?定|(?<=[将请]|^))于$/;

/** The title of a request: what is left of it without dates and polite words. Empty when it says nothing else. */
export function titleOf(text: string, spans: readonly RecognisedSpan[]): string {
  if (separators.test(withoutSpans(text, spans))) return '';
  const [start = 0, end = 0] = [spans[0]?.start, spans.at(-1)?.end];
  const [first, last] = [text.slice(0, start), text.slice(end)];
  const { verb: does } = doneToIt.exec(last)?.groups ?? {};
  if (does && first && !somebody.test(first)) return does + withoutCommand(first).replace(/^把/, '');
  // The command may stand before the time or between day and time: 提醒我3点和妈妈视频, 明天提醒我3点交水费.
  const between = text.slice(spans[0]?.end, spans.at(-1)?.start);
  const isAroundCommand = [first, between].some(words => words !== '' && withoutCommand(words) === '');
  // The time may stand within the title: 老年大学每周三上午九点书法课. 和老王周三或周四见面 leaves open which day it is.
  const isInside = isAroundCommand || (!separators.test(first) && last !== '' && !alternative.test(last));
  const rest = isInside
    ? first.replace(beforeDate, '') +
      withoutSpans(
        text.slice(start),
        spans.map(span => ({ start: span.start - start, end: span.end - start })),
      ).replace(/^\s*的/, '')
    : stripRecognisedTokens(text, spans);
  const title = withoutCommand(rest);
  const { thing, verb } = (doneTo.exec(title) ?? remembered.exec(title))?.groups ?? {};
  return thing && verb ? verb + thing : title.replace(leftOver, '').replace(casual, '');
}
