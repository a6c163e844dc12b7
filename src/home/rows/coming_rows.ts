import { kept } from '../../month_grid/grid/kept.ts';
import { keepRows } from './keep_rows.ts';
import type { SummaryRow } from './summary_row.ts';

/** What is still to come, first what goes on now. */
export interface ComingRows {
  readonly rows: readonly SummaryRow[];
  /** There was something today, and nothing of it is left. */
  readonly isTodayOver: boolean;
}

export function keepComingRows<T extends ComingRows>(known: T, built: T): T {
  return kept(known, { ...built, rows: keepRows(known.rows, built.rows) });
}
