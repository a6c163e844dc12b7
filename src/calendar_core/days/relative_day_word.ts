type DayWords = Readonly<Record<number, string>>;

export const nearDayWords: DayWords = { [-1]: '昨天', 0: '今天', 1: '明天', 2: '后天' };

/** How far away a day is, such as 明天 or 3天后, by the calendar days since today. */
export function relativeDayWord(daysSinceToday: number, words = nearDayWords): string {
  const days = Math.abs(daysSinceToday);
  return words[daysSinceToday] ?? (daysSinceToday < 0 ? `${days}天前` : `${days}天后`);
}
