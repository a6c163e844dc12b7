/**
 * Picks the measure word for a noun, 个 unless listed.
 */
const counters: Readonly<Record<string, string>> = {
  待办: '条',
  记录: '条',
  小记: '条',
  课程: '门',
  经期: '次',
};

/** 这个日程, 这条待办 */
export function thisItemText(noun: string): string {
  return `这${counters[noun] ?? '个'}${noun}`;
}
