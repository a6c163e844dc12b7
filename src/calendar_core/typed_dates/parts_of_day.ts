/** Its names, for patterns. */
export const partOfDay = '(?:凌晨|早[上晨]|[上中下]午|傍晚|晚上|夜里)';

/** From and until which hour. */
const partsOfDay: readonly (readonly [RegExp, from: number, until: number])[] = [
  [/凌晨|半夜/, 0, 6],
  [/早|晨|上午/, 5, 12],
  [/中午/, 11, 14],
  [/下午/, 12, 18],
  [/傍晚/, 16, 20],
  [/晚|夜/, 18, 24],
];

/** 晚上 and 晚, 早上 and 上午 */
export function isSamePart(words: string, others: string): boolean {
  return partsOfDay.some(([part]) => part.test(words) && part.test(others));
}

/** True where the words name no part. */
export function isInPartOfDay({ hour }: { readonly hour: number }, words: string): boolean {
  const [, from, until] = partsOfDay.find(([part]) => part.test(words)) ?? [null, 0, 24];
  return hour >= from && hour < until;
}

/** In minutes. Somebody who says 下午 at four means today. */
export function endOfPart(words: string): number {
  return (partsOfDay.find(([part]) => part.test(words))?.[2] ?? 0) * 60;
}
