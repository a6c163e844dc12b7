export type WeekPattern = 'every' | 'odd' | 'even' | 'custom';

/** Which weeks of a term have a lesson, a character for each: "1" or "0". */
export function buildWeekMask(totalWeeks: number, pattern: WeekPattern): string {
  const isHeld = (week: number) =>
    pattern === 'every' || (pattern === 'odd' && week % 2 === 1) || (pattern === 'even' && week % 2 === 0);
  return Array.from({ length: totalWeeks }, (_, at) => (isHeld(at + 1) ? '1' : '0')).join('');
}

/** The pattern of a mask: "custom" for each that is not the whole of another pattern. */
export function weekPatternOf(mask: string): WeekPattern {
  const patterns = ['every', 'odd', 'even'] as const;
  const whole = patterns.find(pattern => mask === buildWeekMask(mask.length, pattern));
  return mask.includes('1') && whole ? whole : 'custom';
}

/** The mask for a term of so many weeks. With `extend`, a whole pattern goes on in weeks that are new. */
export function adaptWeekMask(mask: string, totalWeeks: number, extend = false): string {
  const pattern = extend && mask.length < totalWeeks ? weekPatternOf(mask) : 'custom';
  return pattern === 'custom'
    ? mask.slice(0, totalWeeks).padEnd(totalWeeks, '0')
    : buildWeekMask(totalWeeks, pattern);
}

/** The weeks before this one, and those from it on, each as a mask of the whole term. */
export function splitWeekMask(
  mask: string,
  week: number,
  totalWeeks: number,
): readonly [before: string, from: string] {
  const whole = adaptWeekMask(mask, Math.max(0, totalWeeks));
  const at = Math.min(whole.length, Math.max(0, week - 1));
  return [whole.slice(0, at).padEnd(whole.length, '0'), whole.slice(at).padStart(whole.length, '0')];
}
