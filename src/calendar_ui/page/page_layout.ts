import type { HingeSplit } from '../../ui_common/look/screen_layout.ts';

export interface Room {
  /** Of the whole page, in pixels. */
  readonly width: number;
  readonly height: number;
  /** What the sidebar takes where it stands beside the calendar; 0 when it is folded away. */
  readonly sidebarWidth: number;
  /** The calendar then keeps to one side of it, and the day takes the other. */
  readonly hinge?: HingeSplit['axis'] | undefined;
}

export interface PageLayout {
  /** The sidebar has a place beside the calendar. Elsewhere a button opens it. */
  readonly hasSidebar: boolean;
  /** Where the chosen day shows its items. Without a place for it, it does so at its cell when it is pressed. */
  readonly dayPlace: 'beside' | 'below' | 'atCell';
}

const phone = { width: 600, height: 480 };
const leastWidthWithSidebar = 836;

/** So much it takes to read titles in a month, and the day beside or below it. */
const leastWidthWithDay = 900;
const leastHeightWithDay = 840;
/** On a phone the month has dots in place of titles. */
const leastPhoneWidthWithDay = 560;
/** Lower, its bar would cover the day. */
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
