import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import type { Color } from '../../ui_common/look/color.ts';

/** What a row stands for. It holds no more than it takes to open that, so that nothing locked travels with a row. */
export type RowSource =
  | { readonly kind: 'entry'; readonly entry: ViewEntry }
  | { readonly kind: 'todo'; readonly id: string }
  | { readonly kind: 'specialDay'; readonly id: string; readonly type: SpecialDayKind }
  | { readonly kind: 'festival'; readonly date: DateTime; readonly isSolarTerm: boolean }
  | { readonly kind: 'note'; readonly id: string }
  | { readonly kind: 'lockedNote' }
  | { readonly kind: 'record'; readonly trackerName: string; readonly recordId: string }
  | { readonly kind: 'lesson'; readonly key: string };

/** A line of a card, its texts ready to be shown. */
export interface SummaryRow {
  /** Stays the same while the row stands for the same thing. */
  readonly key: string;
  readonly title: string;
  readonly line: string;
  /** A short text at the end of the row: 今天, a date, a number of days, or nothing. */
  readonly trailing: string;
  /** Whether `trailing` is 今天, which stands out. */
  readonly isToday?: boolean;
  /** Whether the item comes every day. Where not all rows have room, it gives way. */
  readonly isRoutine?: boolean;
  readonly isStarred: boolean;
  readonly color: Color | null;
  readonly source: RowSource;
  /** The day that the row is about, if any. */
  readonly date: DateTime | null;
}
