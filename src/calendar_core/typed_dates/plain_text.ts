import { unit } from './numerals.ts';
import { ordinaryWords } from './ordinary_words.ts';
import { week } from './weekday_lists.ts';

/** The usual forms of other characters, one for one, so that places in the text stay the same. */
const otherForms: Readonly<Record<string, string>> = {
  '：': ':',
  '，': ',',
  '／': '/',
  '．': '.',
  '－': '-',
  '—': '-',
  '–': '-',
  '～': '~',
  週: '周',
  禮: '礼',
  點: '点',
  鐘: '钟',
  時: '时',
  號: '号',
  後: '后',
  兩: '两',
  個: '个',
  農: '农',
  曆: '历',
  陰: '阴',
  舊: '旧',
  閏: '闰',
  臘: '腊',
  裡: '里',
  裏: '里',
};
const otherForm = new RegExp(`[０-９${Object.keys(otherForms).join('')}]`, 'g');
/** What parts of the day are called in the north and the south, with the usual word, which is as long. */
const localWords: readonly (readonly [RegExp, string])[] = [
  [/头晌|上昼/g, '上午'],
  [/晌午/g, '中午'],
  [/[下后]晌|下昼/g, '下午'],
  [/听日(?![本语剧])/g, '明日'],
];
/** Finds weekdays written as numbers: 周3, 每周1、3、5, but not 每周3次. */
const weekdayNumbers = new RegExp(
  `(?<=${week})[1-7](?:[、,和及到至~-]?[1-7])*(?![\\d点:.次趟遍天月练]|小时|分钟|[、,到至~-]\\d|${unit})`,
  'g',
);

/** Holds for texts that may stand between the words about a date and around them. */
export const separators = /^[\s,，.。、:：;；!！?？()（）[\]【】\-_/~的]*$/;

const words = new Intl.Segmenter('zh', { granularity: 'word' });
/** Finds a character that neither dates nor Western texts have. A word with one names no date. */
const ordinaryCharacter =
  /[^ -~零〇一二两三四五六七八九十今明后天日儿大下本这个周星期礼拜末年月号底初以前内之当起开始到至半小时分钟头刻点整早上中午晚夜里凌晨清傍深工作每逢隔次最第农历阴旧正冬腊闰廿除夕全从左右多间和及与改那份]/;

/** Finds characters that may be a word. Only for these the dictionary is asked. */
const severalCharacters = /[^ -~█□]{2,}/g;

/**
 * Words of the dictionary that stay as they are. Some browsers find 前提 in 5点前提交 and 人参 in 20人参加. The others say what
 * the day beside them is.
 */
const openWords = /[□█]|^(?:前提|人参|截止|到期|直到)$/;

/**
 * The text as the rules read it: simplified characters, half-width digits, and █ for words in which a date would only be
 * seen by mistake: 下周█████ for 下周一起吃饭.
 */
export function plainText(text: string): string {
  const plain = usualForms(text);
  // Covers first the numbers with what belongs to them. Then no word can begin inside a date: 9:00组会, 每周一例会.
  const open = plain.replace(ordinaryWords, (found, date?: string) =>
    (date === undefined ? '█' : '□').repeat(found.length),
  );
  const covered = open
    // A time reaches no further than was found: 3点半决赛 is at 3.
    .replace(/(?<=□)半/g, '█')
    .replace(severalCharacters, characters =>
      Array.from(words.segment(characters), ({ segment }) =>
        segment.length > 1 && ordinaryCharacter.test(segment) && !openWords.test(segment)
          ? '█'.repeat(segment.length)
          : segment,
      ).join(''),
    );
  return covered.replace(/□/g, (_, at: number) => plain.charAt(at));
}

/** Simplified characters, half-width digits and 周三 for 周3, each at its place. */
export function usualForms(text: string): string {
  const simple = text.replace(
    otherForm,
    form => otherForms[form] ?? String.fromCharCode(form.charCodeAt(0) - 0xfee0),
  );
  return localWords
    .reduce((said, [local, usual]) => said.replace(local, usual), simple)
    .replace(weekdayNumbers, days => days.replace(/\d/g, day => '一二三四五六日'.charAt(Number(day) - 1)));
}

/** Finds blanks around numbers, which some keyboards put there: 3 月 20 日. */
const isSpaced = /\d\s+(?:[年月日号点时天个小分]|周(?![一二三四五六日天]))|[每月]\s+\d/;
const blanksBesideNumber = /(?<=\d)\s+(?!周[一二三四五六日天])(?=[一-龥])|(?<=[一-龥])\s+(?=\d)/g;

/** The text without blanks around its numbers, and where each of its characters stood. */
export function withoutBlanks(text: string): { readonly tight: string; readonly places: readonly number[] } {
  const open = isSpaced.test(text)
    ? text.replace(blanksBesideNumber, blanks => '\0'.repeat(blanks.length))
    : text;
  const places = [...open.split('').keys()].filter(at => open[at] !== '\0');
  return { tight: open.replaceAll('\0', ''), places };
}
