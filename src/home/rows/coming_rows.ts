import { kept } from '../../month_grid/grid/kept.ts';
import { keepRows } from './keep_rows.ts';
import type { SummaryRow } from './summary_row.ts';

/** The rows of a card about what is still to come. What goes on now comes first. */
export interface ComingRows {
  readonly rows: readonly SummaryRow[];
  /** Whether there was something today, and nothing of it is left. */
  readonly isTodayOver: boolean;
}

export function keepComingRows<T extends ComingRows>(known: T, built: T): T {
  return kept(known, { ...built, rows: keepRows(known.rows, built.rows) });
}
