const words = ['前天', '昨天', '今天', '明天', '后天'];

/**
 * 今天, 明天: what a day is called by its distance from today. Undefined for days further away than `first` and `last`,
 * of which a place says the date or the weekday.
 */
export function nearDayWord(daysSinceToday: number, first = -1, last = 2): string | undefined {
  return daysSinceToday >= first && daysSinceToday <= last ? words[daysSinceToday + 2] : undefined;
}

/** The same, then 3天后 or 2天前. */
export function relativeDayWord(daysSinceToday: number, first?: number, last?: number): string {
  const days = Math.abs(daysSinceToday);
  return nearDayWord(daysSinceToday, first, last) ?? (daysSinceToday < 0 ? `${days}天前` : `${days}天后`);
}
