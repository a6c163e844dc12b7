import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { WidgetBoardItem } from '../boards/board_item.ts';
import { layoutCardGrid, overviewGridMetrics } from '../boards/grid/layout_card_grid.ts';
import { type OverviewCardKind, overviewCardKinds } from '../boards/overview_card_kinds.ts';
import type { CardHost } from '../overview/card_host.ts';
import { OverviewCardView } from '../overview/overview_card_view.tsx';
import styles from './cards.screen.module.css';
import { monthCardViews } from './month_card_samples.tsx';
import { SampleCards, type SampleRows } from './sample_services.tsx';

const groups: Readonly<Record<string, readonly OverviewCardKind[]>> = {
  列表: ['agenda', 'todo', 'course', 'records'],
  日子: ['dates', 'festivals', 'notes', 'motto', 'tools'],
  日历: ['calendar', 'almanac', 'arrange'],
  天气: ['weather'],
  时钟: ['progress', 'flipClock', 'analogClock', 'worldClock'],
};

export const screen: RegisteredScreen = {
  title: '卡片',
  views: {
    ...overviewViews('主页', 'filled'),
    ...overviewViews('主页 空', 'empty'),
    ...overviewViews('主页 长标题', 'longTitles'),
    '主页 编辑': () => <OverviewCards kinds={['agenda', 'calendar', 'notes', 'almanac']} isEditing />,
    ...monthCardViews,
  },
};

function overviewViews(name: string, rows: SampleRows): RegisteredScreen['views'] {
  const views = Object.entries(groups).map(([group, kinds]) => [
    `${name} ${group}`,
    () => <OverviewCards {...{ kinds, rows }} />,
  ]);
  return Object.fromEntries(views);
}

const host: CardHost = {
  open() {},
  openRow() {},
  openDate() {},
  setDate() {},
  openTool() {},
  createNote() {},
  showMenu() {},
  configure() {},
  remove() {},
};

interface OverviewCardsProps {
  readonly kinds: readonly OverviewCardKind[];
  readonly rows?: SampleRows | undefined;
  readonly isEditing?: boolean;
}

/** Cards of these kinds in each of their sizes, as large as on a page of this width. */
function OverviewCards({ kinds, rows, isEditing = false }: OverviewCardsProps) {
  const cards = kinds.flatMap(kind =>
    overviewCardKinds[kind].sizes.map(size => new WidgetBoardItem(kind, size)),
  );
  return (
    <SampleCards rows={rows}>
      <main className={styles.page}>
        {cards.map(card => {
          const place = layoutCardGrid([card], window.innerWidth - 48, overviewGridMetrics).places.get(
            card.id,
          );
          return (
            <div key={card.id} style={{ width: place?.width, height: place?.height }}>
              <OverviewCardView {...{ card, isEditing, host }} />
            </div>
          );
        })}
      </main>
    </SampleCards>
  );
}
