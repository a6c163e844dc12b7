import { activityRowsHeight, balanceActivityRows, fitActivityRows, type RowRoom } from './activity_rows.ts';

/** The sizes of cards on the home screen. */
export type AlmanacPanelSize =
  'small' | 'medium' | 'large' | 'extraLarge' | 'lockCircular' | 'lockRectangular' | 'lockInline';

export interface AlmanacBadge {
  readonly name: string;
  readonly isSolarTerm: boolean;
}

export type PanelLayout = 'full' | 'large' | 'compact' | 'mediumCard';

export function panelLayoutOf(size: AlmanacPanelSize, compactMedium: boolean): PanelLayout {
  if (size === 'medium' && compactMedium) return 'mediumCard';
  if (size === 'small' || size === 'medium') return 'compact';
  return size === 'large' ? 'large' : 'full';
}

interface PanelContent {
  readonly layout: PanelLayout;
  readonly size: AlmanacPanelSize;
  readonly yi: readonly string[];
  readonly ji: readonly string[];
  readonly hasBadges: boolean;
  readonly showHeader: boolean;
  readonly showMetadata: boolean;
  readonly showGods: boolean;
}

interface PanelRoom extends Omit<RowRoom, 'width'> {
  readonly width: number;
  /** Height of the panel; null where that may become as high as it needs. */
  readonly height: number | null;
}

export interface PanelRows {
  readonly yi: readonly (readonly string[])[];
  readonly ji: readonly (readonly string[])[];
  /** The approximate height of the table below the rows; 0 where there is none. */
  readonly tableHeight: number;
  readonly hasGods: boolean;
}

/** Room for the words 宜 and 忌 beside the rows. */
const tagWidth = 26;

/** The rows for which a panel has room. All lengths are pixels as designed. */
export function panelRows(content: PanelContent, { width, height, ...chips }: PanelRoom): PanelRows {
  const { layout, yi, ji, hasBadges } = content;
  const room = (width: number): RowRoom => ({ ...chips, width: width - tagWidth });
  const none = { tableHeight: 0, hasGods: false };
  switch (layout) {
    case 'compact': {
      const half = room(content.size === 'medium' ? (width - 12) / 2 : width);
      return { yi: fitActivityRows(yi, 1, half), ji: fitActivityRows(ji, 1, half), ...none };
    }
    case 'mediumCard': {
      const budget = height && rowBudget(height - (content.showMetadata ? 64 : 48) - 12);
      return { ...balanceActivityRows(yi, ji, budget, room(width)), ...none };
    }
    case 'large':
      return {
        ...balanceActivityRows(yi, ji, height === null ? null : 2, room(width)),
        tableHeight: 180,
        hasGods: false,
      };
    case 'full': {
      const available = (height ?? 0) - (content.showHeader ? 52 : 0) - (hasBadges ? 118 : 94) - 8;
      const rows = balanceActivityRows(yi, ji, rowBudget(available - 266), room(width));
      const rowsHeight = activityRowsHeight(rows.yi) + activityRowsHeight(rows.ji) + 6;
      const tableHeight = Math.max(200, available - rowsHeight - 12);
      return { ...rows, tableHeight, hasGods: content.showGods && tableHeight >= 364 };
    }
  }
}

function rowBudget(height: number): number {
  return Math.max(2, Math.min(Math.floor(height / 26), 5));
}
