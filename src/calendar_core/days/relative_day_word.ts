const words = ['前天', '昨天', '今天', '明天', '后天'];

/**
 * What a day is called by its distance from today, such as 明天. Undefined for days further away than `first` and `last`,
 * for which each place has the date or the weekday.
 */
export function nearDayWord(daysSinceToday: number, first = -1, last = 2): string | undefined {
  return daysSinceToday >= first && daysSinceToday <= last ? words[daysSinceToday + 2] : undefined;
}

/** 今天 or 明天, and 3天后 or 2天前 for days further away. */
export function relativeDayWord(daysSinceToday: number, first?: number, last?: number): string {
  const days = Math.abs(daysSinceToday);
  return nearDayWord(daysSinceToday, first, last) ?? (daysSinceToday < 0 ? `${days}天前` : `${days}天后`);
}
