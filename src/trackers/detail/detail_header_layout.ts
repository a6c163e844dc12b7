interface HeaderRoom {
  readonly width: number;
  /** Width of the button before the title; 0 without one. */
  readonly leadingWidth: number;
  /** Width that the title keeps, whatever else wants room. */
  readonly leastTitleWidth: number;
  /** Width of the switch, if it may take so much. */
  readonly switchWidth: (available: number) => number;
}

interface HeaderLayout {
  readonly gap: number;
  readonly badgeSize: number;
  readonly hasBadge: boolean;
  /** Whether star, lock and tag stand in the header, not in the menu. */
  readonly hasMarks: boolean;
  readonly titleWidth: number;
}

const menuWidth = 36;
const marksWidth = 216;
const badgeGap = 8;

export function isWideHeader(width: number): boolean {
  return width >= 440;
}

/** Shares out the header. The marks give way first, then the labels of the switch, then the badge. */
export function layOutHeader(room: HeaderRoom): HeaderLayout {
  const { width, leadingWidth, leastTitleWidth, switchWidth } = room;
  const isWide = isWideHeader(width);
  const gap = isWide ? 8 : 4;
  const badgeSize = isWide ? 32 : 28;
  const rest = width - menuWidth - 2 * gap;
  const least = leadingWidth + leastTitleWidth;
  const hasMarks = rest - least >= switchWidth(Number.POSITIVE_INFINITY) + badgeSize + badgeGap + marksWidth;
  const titleWidth = Math.max(0, rest - switchWidth(rest - least) - (hasMarks ? marksWidth : 0));
  return { gap, badgeSize, hasMarks, titleWidth, hasBadge: titleWidth >= least + badgeSize + badgeGap };
}
