/*
 * Renders the page from an `OverviewPageState`: the header, a line for failures, and either the
 * grid of cards or an invitation to add one. Gestures in the grid go to the page state or straight
 * to the board, and the cards listen to both for what concerns them. The state reaches the dialogs
 * through `dialogs`, which imports their modules on demand. The fold is worked out once, in
 * `OverviewPage`, and given to header and grid alike, so that both keep the same strip free.
 */
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import WidgetsOutlined from '@mui/icons-material/WidgetsOutlined';
import Button from '@mui/material/Button';
import { useCallback, useContext, useEffect, useRef } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import type { HingeSplit } from '../../ui_common/look/screen_layout.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { type OverviewCard, overviewBoardKey } from '../boards/card_board.ts';
import { type FoldGap, overviewGridMetrics } from '../boards/grid/layout_card_grid.ts';
import {
  type CardGridHandle,
  type CardLook,
  ReorderableCardGrid,
} from '../boards/grid/reorderable_card_grid.tsx';
import { overviewCardKinds } from '../boards/overview_card_kinds.ts';
import { useOverviewSummary } from '../rows/use_overview_summary.tsx';
import { OverviewCardPreview } from './overview_card_preview.tsx';
import { OverviewCardView } from './overview_card_view.tsx';
import { OverviewHeader } from './overview_header.tsx';
import styles from './overview_page.module.css';
import { type OverviewDialogs, OverviewPageState } from './overview_page.ts';
import { useOverviewKeys } from './use_overview_keys.tsx';

/** Padding of the page in pixels, as its style sheet has it. */
const pageEdge = 24;

/** Fetched when they are first needed: the page opens without them. */
const dialogs: OverviewDialogs = {
  async addCards(services) {
    const { showAddCardSheet } = await import('../boards/show_add_card_sheet.tsx');
    return showAddCardSheet(services.get(presenterKey), {
      board: services.get(overviewBoardKey),
      preview: card => <OverviewCardPreview card={card} />,
    });
  },
  async configure(services, card) {
    const { showCardSettings } = await import('../boards/show_card_settings.tsx');
    await showCardSettings(services.get(presenterKey), services.get(overviewBoardKey), card);
  },
  // `choice` holds the card, the point and the `remove` callback, in the order in which
  // `OverviewDialogs` declares them. A parameter added there is passed on here as well, so the
  // order must also suit `showCardMenu`.
  async showMenu(services, ...choice) {
    const { showCardMenu } = await import('../boards/show_card_menu.tsx');
    return showCardMenu(services.get(presenterKey), services.get(overviewBoardKey), ...choice);
  },
};

export function OverviewPage() {
  const services = useContext(ServicesContext);
  const page = useViewState(OverviewPageState, { services, dialogs });
  const { board } = page;
  useOverviewKeys(page);
  useBothPanes('sideBySide');
  const [box, measure] = useBox();
  const hinge = useHingeSplit();
  // Null without a hinge. The box is measured only where there is one, since the `ref` below is
  // set only then.
  const fold = hinge && gapOfFold(hinge, box);
  // `usePhoneLayout` has to come first in the condition: it is a hook, and behind `board.isEditing
  // &&` it would be skipped in some renders, which React does not allow.
  useEndOnBack(usePhoneLayout() && board.isEditing, () => board.setEditing(false));
  return (
    <div ref={hinge ? measure : undefined} className={styles.page}>
      <OverviewHeader page={page} fold={fold} />
      <ErrorLine page={page} />
      {board.items.length > 0 ? (
        <Board page={page} fold={fold} />
      ) : (
        <EmptyState
          icon={WidgetsOutlined}
          text="把今天，布置成你的样子"
          hint="选择日历、待办或喜欢的组件，搭建自己的主页"
          action={{ label: '添加第一个组件', run: () => page.addCards() }}
        />
      )}
    </div>
  );
}

/** The strip under the fold, from the inner edge of the page, with a little room on both sides. */
function gapOfFold(hinge: HingeSplit, box: DOMRectReadOnly): FoldGap {
  const { firstSize, gap } = aroundHinge(hinge, box);
  // `aroundHinge` counts from the outer edge of the box, while header and grid begin inside the
  // padding, so `pageEdge` is taken off both ends. With a first part of 400 and a gap of 32
  // pixels, the strip goes from 368 to 416: the gap and 8 pixels on either side.
  return { left: firstSize - pageEdge - 8, right: firstSize + gap - pageEdge + 8 };
}

/**
 * Two failures share this line, that of the board and that of the summary. The board's comes
 * first, with its own text, and the button then saves the board again. Only when the board has no
 * error does the button retry the summary.
 */
function ErrorLine({ page: { board } }: { readonly page: OverviewPageState }) {
  const { failure } = useOverviewSummary();
  const isOutdated = useNotifier(failure);
  if (board.error === null && !isOutdated) return null;
  return (
    <div role="alert" className={styles.error}>
      <InfoOutlined fontSize="small" />
      {board.error ?? '主页内容暂未更新'}
      <Button size="small" onClick={() => (board.error === null ? failure.retry() : board.save())}>
        重试
      </Button>
    </div>
  );
}

interface BoardProps {
  readonly page: OverviewPageState;
  readonly fold: FoldGap | null;
}

function Board({ page, fold }: BoardProps) {
  const { board } = page;
  const grid = useRef<CardGridHandle>(null);
  const highlighted = useNotifier(page.highlighted);
  // The page state sets a new object each time, so pointing out the same card twice scrolls to it
  // twice. When the value falls back to null after three seconds, the effect runs but leaves the
  // grid where it is.
  useEffect(() => {
    if (highlighted) grid.current?.scrollToCard(highlighted.id);
  }, [highlighted]);
  // Stays the same function for as long as `page` does, so that a render of the board alone gives
  // the grid no new `renderCard`.
  const renderCard = useCallback(
    (card: OverviewCard, look: CardLook) => <CardOfPage {...{ page, card, look }} />,
    [page],
  );
  // A drag that starts outside edit mode turns that mode on. A new order goes straight to the
  // board, whereas the menu goes through `page`, which points out the resulting card.
  return (
    <ReorderableCardGrid
      ref={grid}
      items={board.items}
      metrics={overviewGridMetrics}
      fold={fold}
      isEditing={board.isEditing}
      isEnabled
      renderCard={renderCard}
      labelOf={card => overviewCardKinds[card.kind].title}
      onReorder={ids => board.reorder(ids)}
      onDragStart={() => board.setEditing(true)}
      onMenu={(card, point) => page.showMenu(card, point)}
      onVisible={cards => page.reportVisible(cards)}
    />
  );
}

interface CardOfPageProps {
  readonly page: OverviewPageState;
  readonly card: OverviewCard;
  readonly look: CardLook;
}

/** A card that listens by itself, so that a change on the board draws only the card that it concerns. */
function CardOfPage({ page, card, look }: CardOfPageProps) {
  const { board, highlighted } = page;
  const options = useNotifier(board, () => board.optionsOf(card));
  const chosenDate = useNotifier(board, () => board.dateOf(card));
  // Reduced to a boolean for each card: when the highlight moves on, the value changes only for
  // the card that loses it and the one that gets it.
  const isHighlighted = useNotifier(highlighted, () => highlighted.value?.id === card.id);
  return (
    <OverviewCardView
      {...{ card, options, chosenDate, isHighlighted }}
      isEditing={look.isEditing}
      host={look.isCopy ? null : page}
    />
  );
}
