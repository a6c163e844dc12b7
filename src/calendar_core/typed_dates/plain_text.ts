import { ordinaryWords } from './ordinary_words.ts';

/** One character for each, so that places in the text stay the same. */
const otherForms: Readonly<Record<string, string>> = {
  '：': ':',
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

/** What may stand between the words about a date and around them. */
export const separators = /^[\s,，.。、:：;；!！?？()（）[\]【】\-_/~的]*$/;

const words = new Intl.Segmenter('zh', { granularity: 'word' });
/** Words with another character than these and those of Western texts name no date. */
const ordinaryCharacter =
  /[^ -~零〇一二两三四五六七八九十今明后天日儿大下本这个周星期礼拜末年月号底初以前之当起开始到至半小时分钟头刻点整早上中午晚夜里凌晨清傍深工作每逢隔次最第农历阴旧正冬腊闰廿除夕全从左右多间和及与]/;
/** 月底盘点 is taken for 底盘 by the dictionary, and 周一是几号 for 一是. */
const misreadWords = /^(?:底盘|一是)$/;
/** 点画 of 上午10点画画 begins with the hour. */
const isAfterHour = (text: string, index: number) => /\d点$/.test(text.slice(0, index + 1));

/**
 * The text as the rules read it: simplified characters, half-width digits, and █ for words in which a date would only be
 * seen by mistake: 下周█████ for 下周一起吃饭.
 */
export function plainText(text: string): string {
  const plain = usualForms(text);
  const covered = plain.replace(ordinaryWords, cover);
  const pieces = Array.from(words.segment(plain), ({ segment, index }) =>
    segment.length < 2 ||
    !ordinaryCharacter.test(segment) ||
    misreadWords.test(segment) ||
    isAfterHour(plain, index)
      ? covered.slice(index, index + segment.length)
      : cover(segment),
  );
  return pieces.join('');
}

/** Simplified characters and half-width digits, each at its place. */
export function usualForms(text: string): string {
  return text.replace(
    otherForm,
    form => otherForms[form] ?? String.fromCharCode(form.charCodeAt(0) - 0xfee0),
  );
}

function cover(word: string): string {
  return '█'.repeat(word.length);
}
