/** How long a pause may be between two digits of one number. */
const longestPause = 1_000;

/** Finds what is typed on a wheel, such as a year, while the digits come in. */
export class TypedOption {
  private typed = '';
  private typedAt = Number.NEGATIVE_INFINITY;

  /** The place of the option that the digits so far lead to; null when there is none. */
  find(options: readonly string[], digit: string, time: number): number | null {
    const goesOn = time - this.typedAt < longestPause;
    this.typedAt = time;
    // What leads nowhere begins a new number.
    for (const typed of goesOn ? [this.typed + digit, digit] : [digit]) {
      const index = findOption(options, typed);
      this.typed = typed;
      if (index >= 0) return index;
    }
    return null;
  }
}

/** 1 is the 1st, not the 10th; 19 is the year 1900 until more follows. */
function findOption(options: readonly string[], typed: string): number {
  const exact = options.findIndex(option => Number.parseInt(option, 10) === Number(typed));
  return exact >= 0 ? exact : options.findIndex(option => option.startsWith(typed));
}
