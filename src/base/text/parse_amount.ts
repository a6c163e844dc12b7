interface Amount {
  readonly number: number;
  /** The unit as written, but 元 for all of its other names; empty without one. */
  readonly unit: string;
}

/** The largest first. */
const scales = Object.entries({ 亿: 1e8, 万: 1e4, w: 1e4, 千: 1e3, k: 1e3, 百: 100, 十: 10 });

const units =
  '元|块钱?|公里|千米|km|厘米|公分|cm|毫米|mm|米|m|公斤|千克|kg|市?斤|两|毫克|mg|克|g|毫升|ml|升|l|个?小时|个?钟头?|h|' +
  '分钟?|min|秒|天|步|圈|趟|层|杯|瓶|碗|片|粒|颗|根|支|页|章|集|本|篇|题|次|组|局|个|件|单|人|kcal|[千大]?卡|度|°c|%|mmhg|bpm';

const amount = new RegExp(
  '^(?<sign>[+-]?)(?<currency>[¥$€£]|rmb)?(?<minus>-?)' +
    String.raw`(?<number>(?:[\d.亿万百十]|千(?![米克卡]))+(?:[wk](?![a-z]))?)` +
    // The part behind the unit, as in 56块3, 1米75, 两公里半.
    String.raw`(?<unit>${units})?(?<rest>半|(?<=[元块米斤度])\d{1,2}[毛角两]?)?$`,
  'i',
);

/**
 * Reads an amount as people and spreadsheets write it: 1,280.50, ¥56, 1200元, 1.2万, 1万5, 三百二, 1e3. Null for anything
 * else.
 */
export function parseAmount(text: string): Amount | null {
  const plain = text.normalize('NFKC').trim();
  if (/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(plain)) return finite(Number(plain), '');
  const written = plain
    .replaceAll(/(?<!\d)\s+|\s+(?!\d)/g, '')
    .replace(/(?<![\d.,])\d{1,3}(?:,\d{3})+(?![\d,])/, digits => digits.replaceAll(',', ''))
    .replaceAll(/^两(?=.)|两(?=[百千万亿])/g, '二')
    .replaceAll('〇', '零')
    .replaceAll(/[零一二三四五六七八九]/g, digit => String('零一二三四五六七八九'.indexOf(digit)))
    .replace(/^半/, '0.5')
    .replace(/个半(?=小时|钟)/, '.5');
  const { sign, currency = '', minus, number = '', unit = '', rest } = amount.exec(written)?.groups ?? {};
  const more = rest === '半' ? 0.5 : Number(`0.${rest?.replace(/\D/, '') ?? 0}`);
  // Rounds away the error of the multiplication: 1.13万 would be 11299.999999999998.
  const value = Number((numberOf(number.toLowerCase()) + more).toPrecision(15));
  return finite(sign === '-' || minus ? -value : value, unit || currency);
}

/** 1万5 is 15000, 1万05 is 10005. */
function numberOf(number: string): number {
  for (const [name, size] of scales) {
    const [count = '', ...others] = number.split(name);
    if (others.length === 0) continue;
    const rest = others.join(name);
    const isShort = /^\d$/.test(rest) && size > 10;
    const counted = count === '' && name === '十' ? 1 : numberOf(count);
    return counted * size + (rest === '' ? 0 : isShort ? (Number(rest) * size) / 10 : numberOf(rest));
  }
  return number === '' ? Number.NaN : Number(number);
}

function finite(number: number, unit: string): Amount | null {
  return Number.isFinite(number) ? { number, unit: /^(?:块钱?|¥|rmb)$/i.test(unit) ? '元' : unit } : null;
}
