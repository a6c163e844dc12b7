import type { LunarDate } from '../lunar/lunar_date.ts';

const trigramDirections: Readonly<Record<string, string>> = {
  坎: '正北',
  艮: '东北',
  震: '正东',
  巽: '东南',
  离: '正南',
  坤: '西南',
  兑: '正西',
  乾: '西北',
};

/** The trigram where each god is, by the stem of the day. */
const gods = {
  yin: '艮坎乾兑坤坤艮离巽震',
  yang: '坤坤兑乾艮坎离艮震巽',
  fortune: '坎坤乾巽艮坎坤乾巽艮',
  joy: '艮乾坤离巽艮乾坤离巽',
  wealth: '艮艮坤坤坎坎震震离离',
};

export type GodOfDirection = keyof typeof gods;

export function godDirection(god: GodOfDirection, { dayGanzhi }: LunarDate): string {
  return trigramDirections[gods[god].charAt(dayGanzhi.stemIndex)] ?? '';
}
