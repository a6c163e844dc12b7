import type { DateTime } from '../../base/time/date_time.ts';
import { monthCount, monthIndexSince1900 } from '../month_geometry.ts';

/**
 * Which months lie where in an endless list. It counts in rows, which are as high as the list makes them: a row is a
 * whole month, or a week. (A list of years has years in place of the months.)
 */
export class MonthListLayout {
  /** The first row of each month, and last the row where the list ends. */
  private readonly startRows: readonly number[];

  constructor(
    rowsOfMonth: (index: number) => number,
    readonly count = monthCount,
    readonly indexOf: (date: DateTime) => number = monthIndexSince1900,
  ) {
    const startRows = [0];
    for (let index = 0, row = 0; index < count; index++) {
      row += rowsOfMonth(index);
      startRows.push(row);
    }
    this.startRows = startRows;
  }

  get rowCount(): number {
    return this.startRowOf(this.count);
  }

  startRowOf(index: number): number {
    return this.startRows[index] ?? 0;
  }

  rowsOf(index: number): number {
    return this.startRowOf(index + 1) - this.startRowOf(index);
  }

  /** The month at a place, which may lie within a row. */
  indexAt(row: number): number {
    let [first, last] = [0, this.count - 1];
    while (first < last) {
      const middle = Math.ceil((first + last) / 2);
      if (this.startRowOf(middle) <= row) first = middle;
      else last = middle - 1;
    }
    return first;
  }
}

/** All months are equally high. */
export const wholeMonths = new MonthListLayout(() => 1);
