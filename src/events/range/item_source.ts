import type { DateTime } from '../../base/time/date_time.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { TodoItem } from '../model/todo_item.ts';

/** Everything on the calendar is one or the other; notes, records and lessons come as events. */
export type AgendaItem = CalendarEvent | TodoItem;

/** One kind of item that the calendar shows. */
export interface ItemSource {
  /**
   * Whether its items are only for the eyes of whoever looks at the days, or at what comes next. They belong to no
   * calendar, and no search and no check knows them.
   */
  readonly isOnlyForViews?: boolean;
  /**
   * All that may show on these days; more does no harm. Series come as they are stored. What has not changed is the same
   * object as the last time: then it need not be placed and drawn again.
   */
  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly AgendaItem[];
  /** Waits until all items can be asked for; at the start only a part may be there. */
  whenLoaded?(): Promise<void>;
  /** What can be done with its items where they are neither events nor todos. Null for the ids of others. */
  otherItem?(id: string): OtherItem | null;
}

/** An item that is kept elsewhere than the events and todos, such as a note. What is left out here is not offered. */
export interface OtherItem {
  /** The item as the calendar shows it. Null when it is gone. */
  readonly item: AgendaItem | null;
  /** What the user is told when the item is gone: 找不到便签. */
  readonly goneText: string;
  readonly tag?: string | undefined;
  /** Stands for a description that only its own page shows: 在便签中解锁后查看. */
  readonly lockedText?: string | undefined;
  /** Its days of other years, each an item of its own. */
  readonly daysBetween?: ((firstDay: DateTime, lastDay: DateTime) => readonly CalendarEvent[]) | undefined;
  /** Opens its own page, in place of the panel that shows events. */
  readonly open?: ((place: ItemPlace) => void) | undefined;
  /** Name under which its menu offers `open`, and nothing else: 查看课程. */
  readonly openLabel?: string | undefined;
  /** Opens its form. True when something was saved. */
  readonly edit?: ((anchor?: Anchor) => Promise<boolean>) | undefined;
  readonly setDate?: ((day: DateTime) => Promise<unknown>) | undefined;
  /** Deletes the item. The user has been asked by then. */
  readonly delete?: (() => Promise<unknown> | undefined) | undefined;
}

interface ItemPlace {
  /** The day on which it was pressed, if that is known. */
  readonly day?: DateTime | undefined;
  readonly anchor?: Anchor | undefined;
}
