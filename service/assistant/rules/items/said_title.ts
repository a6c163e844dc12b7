import { withoutSpans } from '../../../../src/ai/words/without_spans.ts';
import { separators } from '../../../../src/calendar_core/typed_dates/plain_text.ts';
import type { RecognisedSpan } from '../../../../src/calendar_core/typed_dates/recognise_date_text.ts';
import { stripRecognisedTokens } from '../../../../src/calendar_core/typed_dates/strip_recognised_tokens.ts';

const kinds = '(?:日程|行程|日历|待办事项|待办|任务|提醒|闹钟|事项|事件)';
const adding = '(?:记|写|加|添加|增加|新建|新增|创建|建|设|设置|定|订|安排|排)';
const mark = String.raw`[\s,，.。:：、!！;；~]`;

/** What somebody says who wants a thing written down, before it and after it. */
const before = new RegExp(
  `^(?:${[
    mark,
    '请(?!.{0,4}假|[客教求示柬])|麻烦你?|劳驾|帮我|帮忙|给我|替我|你?能不能|你?可不可以|我?想要?(?=[^象法念])|到时候?|那(?=[约订安加提帮])|顺便|另外|然后|还有|再(?=帮|加|添|记|提)',
    `${adding}(?:一?下|入|上)?(?:[一二两三四五六七八九十几\\d]*[个条项])?(?:新的?|我的)?${kinds}(?:[里中上])?`,
    '记一?[个条](?=[买订带拿交取寄做写去给打约])',
    '(?:记录?|写|添加|安排|备注)一下|记住|(?:添加|新建|新增|创建|(?:[加建设定]|安排)一?[个条])(?=.{2})',
    `${kinds}(?=[:：])`,
    '提醒(?:我们?|一下我?)|[叫喊]我|通知我|记得|(?:千万)?(?:别|不要)(?:让我)?忘(?:记了?|了)?',
    '(?:重要)?(?:通知|公告|温馨提示|提示)[:：]|【[^】]{1,12}】|(?:待会儿?|等会儿?|一会儿?|稍后)(?=.{2})',
    String.raw`我们?(?=[今明周下这\d]|[一二两三四五六七八九十]{1,3}点|后天|大后|星期|礼拜|[早晚]上|[上中下]午)|(?:我们?)?(?:要|得|需要|打算)(?=[去在买交给把和跟](?!的))`,
  ].join('|')})+`,
);
const after = new RegExp(
  `(?:${[
    mark,
    `的${kinds}`,
    '(?:请|麻烦你?|帮我|给我|先)*(?:记录?一?下来?|记住|安排一?下|安排上|写下来|提醒(?:我(?:一?下)?|一下)|通知我|[叫喊]我(?:一声)?)',
    `(?:请|麻烦你?|帮我|给我)*(?:[加放记写]|添加|安排)(?:进|到|入|在)(?:我的)?${kinds}(?:[里中上])?`,
    '[设定加]一?个(?:提醒|闹钟)|(?:千万)?(?:别|不要)(?:让我)?忘(?:记了?|了)?|谢谢你?|行吗|可以吗|好吗|好不好|[吧哦哈啊呀啦哟]|(?<!花)呗',
  ].join('|')})+$`,
);

/** What stood beside the date: 周五（1月8日）14:00, or was said around it. */
const leftOver = /^(?:[（(][^）)]{1,12}[）)]|\d{1,2}[:：]\d\d|\s)+|^(?:我?要|需要|打算|有一?个)(?=[一-龥].)/;
const toList = new RegExp(`^(?:帮我|请)?把.+(?:[加放记写]|添加)(?:进|到|入|在)(?:我的)?${kinds}`);

/** Whom it concerns stands before the day: 和老王周五吃饭, 孩子周三打疫苗. */
const surname = '[李王张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗]';
const company = new RegExp(
  `^(?:[和跟与约陪带给].{1,6}|.{0,4}[要得在]|孩子|宝宝|[大小二][宝娃]|儿子|女儿|老[公婆]|[爸妈]{1,2}|公司|部门|[老小]${surname}|${surname}[总哥姐工])$`,
);
/** 尾款周一收: all that is said after the day is what is done to it, or what it does. */
const doneToIt = /^(?:要|得|该)?(?<verb>[收付交还取寄买办缴领退订发做写洗修续])$/;
const itself = /^(?:要|会)?(?:到|到期|来.{0,4}|走|开始|开学|考|开播|上映|演|播|停)$/;
/** 把机票买了 */
const doneTo = /^把(?<thing>.{1,12}?)(?<verb>[一-龥])(?:了|掉|好|完)$/;
/** 高铁票记得买 */
const remembered = /^(?<thing>.{2,12}?)(?:记得|别忘了?)(?<verb>[买带拿交取寄还订退洗充缴])$/;
/** 约一下牙医 */
const casual = /(?<=^[一-龥])一下(?=[一-龥])(?!午)/;

/** 看牙医 of 提醒我看牙医. */
export function withoutCommand(text: string): string {
  const rest = text.trim().replace(before, '').replace(after, '');
  // 把买酱油加到待办
  return rest.length + 1 < text.trim().length && toList.test(text) ? rest.replace(/^把/, '') : rest;
}

/** What is left of a request without its dates and polite words. Empty when it says nothing else. */
export function titleOf(text: string, spans: readonly RecognisedSpan[]): string {
  if (separators.test(withoutSpans(text, spans))) return '';
  const [start = 0, end = 0] = [spans[0]?.start, spans.at(-1)?.end];
  const [first, last] = [text.slice(0, start), text.slice(end)];
  const { verb: does } = doneToIt.exec(last)?.groups ?? {};
  if (does && first && !company.test(first)) return does + withoutCommand(first).replace(/^把/, '');
  const isInside =
    last !== '' &&
    !last.startsWith('的') &&
    (company.test(first) || /[\s,，]$/.test(first) || itself.test(last));
  const title = withoutCommand(isInside ? first + last.trimStart() : stripRecognisedTokens(text, spans));
  const { thing, verb } = (doneTo.exec(title) ?? remembered.exec(title))?.groups ?? {};
  return thing && verb ? verb + thing : title.replace(leftOver, '').replace(casual, '');
}
