import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import type { DayCellStyle } from '../cell/day_cell.ts';

/** What differs between the places that show a month. Hand in the same object as long as nothing changes. */
export interface MonthPageOptions {
  /** Whether items show. If not said, they do: as bars, or as dots where the rows are low. */
  readonly showsItems?: boolean | undefined;
  /** Which items show. If not said, those of the calendars that are shown. */
  readonly filter?: AgendaFilter | undefined;
  /**
   * Whether there are dots also where bars have room. `ofItems`: one for each item, whatever the user has chosen for
   * the calendar.
   */
  readonly showsDots?: boolean | 'ofItems' | undefined;
  /** Whether shifts, tickets and weather show. If not said, they do. */
  readonly showsMarks?: boolean | undefined;
  /** Whether the month stands in a dialog that asks for a day: nothing there leads elsewhere. */
  readonly isPicker?: boolean | undefined;
  /**
   * Whether there is a strip with the month's name. If not said, as the user has set it; the same holds for the next
   * two.
   */
  readonly showsHeader?: boolean | undefined;
  readonly showsWeekNumbers?: boolean | undefined;
  readonly showsOtherMonths?: boolean | undefined;
  /** Whether there are lines. False for none at all, also between weeks. */
  readonly showsLines?: boolean | undefined;
  /** Text sizes as designed, before the user's own text size. If not said, as the user has set them. */
  readonly dayFontSize?: number | undefined;
  readonly lunarFontSize?: number | undefined;
  /**
   * Makes the numbers so many times as large as the user has set them, or as far as the largest that can be set fits.
   */
  readonly dayScale?: number | undefined;
  /**
   * Shows only so many weeks from the first on, with the days before the 1st: for lists in which a week that two months
   * share stands once, with the later one.
   */
  readonly weekCount?: number | undefined;
  /** With a `weekCount` of 1: the week of this day in place of the first, with all of its days. */
  readonly week?: DateTime | undefined;
  /** With `weekCount`: the month that stands out. The days of other months are dimmed. */
  readonly emphasisedMonth?: DateTime | undefined;
  /** Adds weeks until this day has its place. */
  readonly lastDay?: DateTime | undefined;
  /** Whether the cell of each 1st names its month: "6月". */
  readonly showsMonthChips?: boolean | undefined;
  readonly styleOf?: ((day: DateTime) => DayCellStyle | undefined) | undefined;
}

export interface MovedTimes {
  readonly start: DateTime;
  readonly end?: DateTime;
  /** Whether the item lasts all day. If not said, as before. */
  readonly allDay?: boolean;
}

/** What the user does with a day beyond choosing it, and with what is on it. `cell` is where something may open. */
export interface MonthPageActions {
  /** Called when a day was pressed, with a pointer or the Enter key. The day is the selected one by then. */
  readonly onDayPressed?: ((day: DateTime, cell: Anchor) => void) | undefined;
  /** Called when a day was pressed twice. */
  readonly onDayDoublePressed?: ((day: DateTime, cell: Anchor) => void) | undefined;
  /** Called when a day was pressed long, or with the second button. */
  readonly onDayMenu?: ((day: DateTime, point: Point) => void) | undefined;
  /**
   * Called when the bar of an item was pressed. Without this, bars are only there to be read, and presses go to their
   * days.
   */
  readonly onItemPressed?: ((item: ViewEntry, bar: Anchor, day?: DateTime) => void) | undefined;
  /** Called when a bar was pressed with the second button, or a finger has rested on it. */
  readonly onItemMenu?: ((item: ViewEntry, day: DateTime, point: Point) => void) | undefined;
  /**
   * Called when an item was dragged to another day or stretched at an end, with the new times as the device's clock
   * shows them; without an end it lasts as long as before. The item stays faint until this has resolved. Without this,
   * items cannot be moved.
   */
  readonly onItemMoved?: ((item: ViewEntry, times: MovedTimes) => Promise<unknown>) | undefined;
  /**
   * Called when days were drawn. `piece`: those in the row where the pointer let go. The days stay marked until this
   * has resolved.
   */
  readonly onDaysDrawn?:
    | ((first: DateTime, last: DateTime, piece: Anchor | undefined) => Promise<unknown>)
    | undefined;
  /** Called when a finger has rested on a day. */
  readonly onDayHeld?: ((day: DateTime, cell: Anchor) => void) | undefined;
  /** Called when "+3项" was pressed, which counts the items that have no bar. */
  readonly onHiddenPressed?: ((day: DateTime, label: Anchor) => void) | undefined;
}
