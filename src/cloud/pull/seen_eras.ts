/**
 * How much of a kind of data is here. The service may be put back to an earlier state and go on from there, so a cursor alone
 * does not say what was seen.
 */
export interface Sight {
  /** All rows up to there. */
  readonly cursor: number;
  /**
   * The era of the service in which that was, and earlier ones with how far they were seen, as the service names them:
   * `3,2-800,1-500`. Empty: it has named none.
   */
  readonly era: string;
}

const mostKept = 40;

export function presentEra({ era }: Pick<Sight, 'era'>): string {
  return era.split(',')[0] || '0';
}

/** With what an answer says of the present era; it says nothing where that is still the same. */
export function joinEras({ cursor, era }: Sight, told: unknown): string {
  if (typeof told !== 'string' || told === '') return era;
  const [present = '', ...before] = told.split(',');
  const [former, ...earlier] = era.split(',');
  const clocks = new Map<number, number>();
  for (const part of [...before, ...earlier, ...(former ? [`${former}-${cursor}`] : [])]) {
    const [name = 0, clock = 0] = part.split('-').map(Number);
    clocks.set(name, Math.max(clock, clocks.get(name) ?? 0));
  }
  clocks.delete(Number(present));
  const kept = [...clocks].sort(([a], [b]) => b - a).slice(0, mostKept - 1);
  return [present, ...kept.map(pair => pair.join('-'))].join(',');
}
