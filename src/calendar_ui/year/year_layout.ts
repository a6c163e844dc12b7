interface YearRoom {
  readonly width: number;
  readonly height: number;
  /** Whether the window is a phone, or as small as one. */
  readonly isCompact: boolean;
  readonly showsLunarDays: boolean;
}

/** How the months of a year lie below its head, in pixels. It is the same for every year. */
export interface YearLayout {
  readonly columns: number;
  readonly monthWidth: number;
  readonly monthHeight: number;
  /** The gap between months, and below the last ones. */
  readonly spacing: number;
  readonly yearHeight: number;
  /** Height of a week. */
  readonly rowHeight: number;
  /** Whether the days have room for more than their number. */
  readonly isLarge: boolean;
}

export const yearHeadHeight = 40;
export const monthTitleHeight = 28;
/** Height of the weekdays in large months. In small ones they are as high as a week. */
export const weekdaysHeight = 22;

const mostColumns = 4;
const largeMonth = { leastWidth: 228, mostWidth: 420, spacing: 24 };

export function yearLayout(room: YearRoom): YearLayout {
  const largeWidth = Math.floor(room.width / mostColumns) - largeMonth.spacing;
  if (!room.isCompact && largeWidth >= largeMonth.leastWidth) return largeLayout(room, largeWidth);
  return smallLayout(room);
}

function smallLayout({ width, isCompact }: YearRoom): YearLayout {
  const isNarrow = isCompact || width < 420;
  const spacing = isNarrow ? 8 : 32;
  const wantedWidth = isNarrow ? limit(Math.floor((width - 16 - spacing) / 2), 100, 200) : 200;
  const rowHeight = wantedWidth < 180 ? 19 : 24;
  const monthHeight = isNarrow ? 7 * rowHeight + monthTitleHeight : 200;
  const columns = limit(Math.floor(width / wantedWidth), 1, mostColumns);
  return {
    columns,
    // The number of columns ignores the gaps, which are taken from the width of the months.
    monthWidth: Math.min(wantedWidth, Math.floor(width / columns) - spacing),
    monthHeight,
    spacing,
    yearHeight: heightOfYear(columns, monthHeight + spacing),
    rowHeight,
    isLarge: false,
  };
}

/** Large months fill the height with a whole year, where that leaves their weeks high enough. */
function largeLayout({ height, showsLunarDays }: YearRoom, width: number): YearLayout {
  const { spacing, mostWidth } = largeMonth;
  const otherHeight = monthTitleHeight + weekdaysHeight;
  const roomOfMonth = ((height - yearHeadHeight) * mostColumns) / 12 - spacing;
  const rowHeight = limit(Math.floor((roomOfMonth - otherHeight) / 6), showsLunarDays ? 38 : 29, 60);
  const monthHeight = otherHeight + 6 * rowHeight;
  return {
    columns: mostColumns,
    monthWidth: Math.min(width, mostWidth),
    monthHeight,
    spacing,
    yearHeight: Math.max(heightOfYear(mostColumns, monthHeight + spacing), height),
    rowHeight,
    isLarge: true,
  };
}

function heightOfYear(columns: number, rowHeight: number): number {
  return (12 / columns) * rowHeight + yearHeadHeight;
}

function limit(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
