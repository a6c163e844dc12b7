/** Finds the name of a part of the day; a part of a pattern. */
export const partOfDay = '(?:凌晨|早[上晨]|[上中下]午|傍晚|晚上|夜里)';

/** The parts of the day by their names, each with the hours from and until which it lasts. */
const partsOfDay: readonly (readonly [RegExp, from: number, until: number])[] = [
  [/凌晨|半夜/, 0, 6],
  [/早|晨|上午/, 5, 12],
  [/中午/, 11, 14],
  [/下午/, 12, 18],
  [/傍晚/, 16, 20],
  [/晚|夜/, 18, 24],
];

/** Whether both words name the same part of the day, as 晚上 and 晚 or 早上 and 上午 do. */
export function isSamePart(words: string, others: string): boolean {
  return partsOfDay.some(([part]) => part.test(words) && part.test(others));
}

/** Whether a time lies in the part of the day that the words name. True where they name none. */
export function isInPartOfDay({ hour }: { readonly hour: number }, words: string): boolean {
  const [, from, until] = partsOfDay.find(([part]) => part.test(words)) ?? [null, 0, 24];
  return hour >= from && hour < until;
}

/** When the part of the day that the words name is over, in minutes. Somebody who says 下午 at four means today. */
export function endOfPart(words: string): number {
  return (partsOfDay.find(([part]) => part.test(words))?.[2] ?? 0) * 60;
}
