const monthNames = [
  '正月',
  '二月',
  '三月',
  '四月',
  '五月',
  '六月',
  '七月',
  '八月',
  '九月',
  '十月',
  '冬月',
  '腊月',
];
const digits = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十'];
const dayNames = [
  ...digits.map(digit => `初${digit}`),
  ...digits.slice(0, 9).map(digit => `十${digit}`),
  '二十',
  ...digits.slice(0, 9).map(digit => `廿${digit}`),
  '三十',
];

/** The name of a month: 正月 to 腊月, with 闰 before it for a negative one. Empty outside 1 to 12. */
export function lunarMonthName(month: number): string {
  const name = monthNames[Math.abs(month) - 1] ?? '';
  return month < 0 && name ? `闰${name}` : name;
}

/** The name of a day: 初一 to 三十. Empty outside 1 to 30. */
export function lunarDayName(day: number): string {
  return dayNames[day - 1] ?? '';
}

/** What a calendar cell shows: the month on its first day, else the day. */
export function lunarDayText(month: number, day: number): string {
  return day === 1 ? lunarMonthName(month) : lunarDayName(day);
}
