import type { HingeSplit } from '../../ui_common/look/screen_layout.ts';

export interface Room {
  /** Size of the whole page, in pixels. */
  readonly width: number;
  readonly height: number;
  /** Width of the sidebar where it stands beside the calendar; 0 when it is folded away. */
  readonly sidebarWidth: number;
  /** The hinge of the screen. The calendar then keeps to one side of it, and the day takes the other. */
  readonly hinge?: HingeSplit['axis'] | undefined;
}

export interface PageLayout {
  /** Whether the sidebar stands beside the calendar. Elsewhere a button opens it. */
  readonly hasSidebar: boolean;
  /**
   * Where the items of the chosen day are shown. Without a place of their own, a press on the day opens them at its
   * cell.
   */
  readonly dayPlace: 'beside' | 'below' | 'atCell';
}

const phone = { width: 600, height: 480 };
const leastWidthWithSidebar = 836;

/** The room for a month whose titles can be read, with the day beside or below it. */
const leastWidthWithDay = 900;
const leastHeightWithDay = 840;
/** Less is enough on a phone, where the month has dots in place of titles. */
const leastPhoneWidthWithDay = 560;
/** On a lower phone its bar would cover the day. */
const leastPhoneHeightWithDay = 700;

export function pageLayout({ width, height, sidebarWidth, hinge }: Room): PageLayout {
  if (hinge) return { hasSidebar: false, dayPlace: hinge === 'horizontal' ? 'beside' : 'below' };
  if (height < phone.height) {
    return { hasSidebar: false, dayPlace: width < leastPhoneWidthWithDay ? 'atCell' : 'beside' };
  }
  const hasSidebar = width >= leastWidthWithSidebar;
  const calendarWidth = width - (hasSidebar ? sidebarWidth : 0);
  if (calendarWidth >= leastWidthWithDay) return { hasSidebar, dayPlace: 'beside' };
  const leastHeight = width < phone.width ? leastPhoneHeightWithDay : leastHeightWithDay;
  const hasRoomBelow = height >= leastHeight && height > calendarWidth;
  return { hasSidebar, dayPlace: hasRoomBelow ? 'below' : 'atCell' };
}
