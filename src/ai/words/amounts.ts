import { countOf } from './named_spans.ts';

const unit = '分钟?|小时|钟头|钟|刻钟|天|日|周|星期|礼拜|月';
const one = `(?:\\d+(?:\\.\\d+)?|半|[一二两俩三四五六七八九十]{1,3})个?半?(?:${unit})半?`;
/** 半小时, 一个半小时, 一小时20分钟, 三天 */
export const someAmount = `(?:${one}(?:零?${one})?)`;
const parts = new RegExp(
  `(?<count>\\d+(?:\\.\\d+)?|半|[一二两俩三四五六七八九十]{1,3})个?(?<more>半)?(?<unit>${unit})(?<half>半)?`,
  'g',
);

export interface Amount {
  readonly minutes: number;
  readonly days: number;
  readonly months: number;
}

const sizes: Readonly<Record<string, Partial<Amount>>> = {
  分: { minutes: 1 },
  刻: { minutes: 15 },
  小: { minutes: 60 },
  钟: { minutes: 60 },
  天: { days: 1 },
  日: { days: 1 },
  周: { days: 7 },
  星: { days: 7 },
  礼: { days: 7 },
  月: { months: 1 },
};

/** Null for none, and for half a day or half a month. */
export function readAmount(text: string): Amount | null {
  const found = [...text.matchAll(parts)].map(({ groups = {} }) => {
    const { count = '', more, half, unit = '' } = groups;
    const number =
      count === '半' ? 0.5 : /\d/.test(count) ? Number(count) : countOf(count.replace('俩', '两'));
    const { minutes = 0, days = 0, months = 0 } = sizes[unit.charAt(0)] ?? {};
    const times = number + (more || half ? 0.5 : 0);
    return { minutes: minutes * times, days: days * times, months: months * times };
  });
  const sum = (name: keyof Amount) => found.reduce((all, part) => all + part[name], 0);
  const amount = { minutes: sum('minutes'), days: sum('days'), months: sum('months') };
  const isWhole = Number.isInteger(amount.days) && Number.isInteger(amount.months);
  return found.length > 0 && isWhole ? amount : null;
}

/** 打两个小时. Null for what says anything else. */
export function lengthIn(text: string): Amount | null {
  return lengthAlone.test(text) ? readAmount(text) : null;
}

const lengthAlone = new RegExp(
  `^(?:大概|大约|差不多|预计|一共|要|开|打|玩|练|聊|学|做|上|持续|时长)*${someAmount}(?:左右|吧)?$`,
);
