import { lunarDayName, lunarMonthName } from '../../../calendar_core/lunar/lunar_texts.ts';

/** How long a pause may be between two digits of one number. */
const longestPause = 1_000;

/** Finds what is typed on a wheel or in a menu, such as a year, while the digits come in. */
export class TypedOption {
  private typed = '';
  private typedAt = Number.NEGATIVE_INFINITY;

  /** The place of the option that the digits so far lead to; null when there is none. */
  find(options: readonly string[], digit: string, time: number): number | null {
    const goesOn = time - this.typedAt < longestPause;
    this.typedAt = time;
    // A digit that leads nowhere begins a new number.
    for (const typed of goesOn ? [this.typed + digit, digit] : [digit]) {
      const index = findOption(options, typed);
      this.typed = typed;
      if (index >= 0) return index;
    }
    return null;
  }
}

/** The numbers of lunar months and days: 三月 is 3, 初八 is 8. */
const lunarNumbers: ReadonlyMap<string, string> = new Map([
  ...Array.from({ length: 12 }, (_, index) => [lunarMonthName(index + 1), `${index + 1}`] as const),
  ...Array.from({ length: 30 }, (_, index) => [lunarDayName(index + 1), `${index + 1}`] as const),
]);

/**
 * The place of the option that a typed number means. 1 is the 1st, not the 10th; 19 is the year 1900 until more
 * follows. A lunar year has its name first: 乙酉 (1945).
 */
function findOption(options: readonly string[], typed: string): number {
  const numbers = options.map(
    option => lunarNumbers.get(option.split(' ')[0] ?? '') ?? /\d+/.exec(option)?.[0],
  );
  const exact = numbers.findIndex(number => Number(number) === Number(typed));
  return exact >= 0 ? exact : numbers.findIndex(number => number?.startsWith(typed));
}
