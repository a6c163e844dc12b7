import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import OpenInFullRounded from '@mui/icons-material/OpenInFullRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import { memo, type ReactElement, type ReactNode, useContext, useMemo, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useTouchScreen } from '../../ui_common/segments/use_touch_screen.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { OverviewCard } from '../boards/card_board.ts';
import { type OverviewCardKind, overviewCardKinds } from '../boards/overview_card_kinds.ts';
import type { CardActions, CardProps } from '../cards/card_props.ts';
import { CardAction, cardActionWidth } from '../cards/frame/card_action.tsx';
import { CardFrame } from '../cards/frame/card_frame.tsx';
import { tellRowsInSight } from '../cards/lists/inert_while_cut_off.tsx';
import { AgendaCard, useAgenda } from '../cards/lists/item_cards.tsx';
import { MottoCardState } from '../cards/lists/motto_card.ts';
import { MottoCard } from '../cards/lists/motto_card.tsx';
import { showMottoDetail } from '../cards/lists/show_motto_detail.tsx';
import { cardActions } from './card_actions.tsx';
import { cardBodies } from './card_bodies.tsx';
import type { CardHost } from './card_host.ts';

interface OverviewCardViewProps {
  readonly card: OverviewCard;
  readonly options?: CardOptions;
  /** Without it the card shows the present day. */
  readonly chosenDate?: DateTime | null;
  readonly isEditing?: boolean;
  readonly isHighlighted?: boolean;
  /** Null: a preview, or the copy that follows the pointer. */
  readonly host: CardHost | null;
}

/** A card of 我的主页. */
export const OverviewCardView = memo(function OverviewCardView(props: OverviewCardViewProps) {
  const { kind } = props.card;
  if (kind === 'agenda') return <AgendaOnBoard {...props} />;
  if (kind === 'motto') return <MottoOnBoard {...props} />;
  const Body = cardBodies[kind];
  return Body ? <CardOnBoard {...props} draw={given => <Body {...given} />} /> : null;
});

interface CardOnBoardProps extends OverviewCardViewProps {
  readonly title?: string;
  readonly note?: string | undefined;
  /** In place of those that most cards have. */
  readonly ownActions?: readonly ReactElement[];
  readonly fixedAction?: ReactNode;
  readonly draw: (given: CardProps) => ReactNode;
}

/** Their heading names what they list. The others can be told by what they show. */
const kindsWithHeading: readonly OverviewCardKind[] = ['agenda', 'todo', 'course', 'records'];
const noOptions: CardOptions = {};

function CardOnBoard(props: CardOnBoardProps) {
  const { card, options = noOptions, chosenDate, isEditing = false, isHighlighted = false, host } = props;
  const { kind, size } = card;
  const { title = overviewCardKinds[kind].title, note, ownActions, fixedAction, draw } = props;
  const today = useToday();
  const { now } = useService(deviceKey).clock;
  const isTouch = useTouchScreen();
  const actions = useMemo(() => (host && !isEditing ? actionsOf(card, host) : null), [card, host, isEditing]);
  const buttons = host ? (!isEditing && ownActions) || cardActions(card, { isEditing, isTouch, host }) : [];
  const hasHeading = kindsWithHeading.includes(kind);
  return (
    <CardFrame
      {...{ title, note, hasHeading, isHighlighted }}
      actions={buttons.length > 0 && buttons}
      fixedAction={!isEditing && fixedAction}
      isArranged={isEditing}
    >
      {draw({
        ...{ size, now, options, actions },
        date: chosenDate ?? today,
        // While cards are arranged, the buttons stand on the edge.
        cornerInset: isTouch && !isEditing && !hasHeading ? buttons.length * cardActionWidth : 0,
      })}
    </CardFrame>
  );
}

function actionsOf(card: OverviewCard, host: CardHost): CardActions {
  return {
    openRow: (row, anchor) => host.openRow(card, row, anchor),
    setDate: date => host.setDate(card, date),
    openDate: date => host.openDate(card, date),
    open: () => host.open(card),
    openTool: id => host.openTool(card, id),
    createNote: () => host.createNote(),
  };
}

const ranges = [
  { value: true, label: '今天' },
  { value: false, label: '7天' },
];

function AgendaOnBoard(props: OverviewCardViewProps) {
  const [isTodayOnly, setIsTodayOnly] = useState(false);
  const [rowsInSight, setRowsInSight] = useState(Infinity);
  const listRef = useMemo(() => tellRowsInSight(setRowsInSight), []);
  const agenda = useAgenda(isTodayOnly, useToday());
  const moreCount = (agenda?.rows.length ?? 0) - rowsInSight;
  const choice = props.host && props.card.size !== 'small' && (
    <SegmentedButtonGroup
      label="范围"
      height={28}
      fontSize={12}
      value={isTodayOnly}
      options={ranges}
      onChange={setIsTodayOnly}
    />
  );
  return (
    <CardOnBoard
      {...props}
      title={isTodayOnly ? '今日安排' : '近期事件'}
      note={choice && moreCount > 0 ? `还有${moreCount}项` : undefined}
      fixedAction={choice}
      draw={given => <AgendaCard {...given} {...{ isTodayOnly, listRef }} />}
    />
  );
}

function MottoOnBoard(props: OverviewCardViewProps) {
  const services = useContext(ServicesContext);
  const motto = useViewState(MottoCardState, { services, date: useToday() });
  const showMenu = async (button: HTMLElement) => {
    const entries = [
      { value: () => showMottoDetail(services, motto), label: '查看全文', icon: OpenInFullRounded },
      { value: () => motto.next(), label: '换一句', icon: RefreshRounded },
      { value: () => motto.copy(), label: '复制格言', icon: ContentCopyRounded },
    ];
    const choose = await services.get(presenterKey).showAnchoredMenu([{ entries }], button);
    void choose?.();
  };
  const { size } = props.card;
  const actions =
    size === 'small'
      ? [
          <CardAction
            key="menu"
            icon={<MoreHorizRounded />}
            tooltip="格言操作"
            onClick={event => showMenu(event.currentTarget)}
          />,
        ]
      : [
          <CardAction key="next" icon={<RefreshRounded />} tooltip="换一句" onClick={() => motto.next()} />,
          <CardAction
            key="copy"
            icon={<ContentCopyRounded />}
            tooltip="复制格言"
            onClick={() => motto.copy()}
          />,
        ];
  return (
    <CardOnBoard
      {...props}
      ownActions={actions}
      draw={given => (
        <MottoCard
          {...given}
          actions={given.actions && { ...given.actions, open: () => showMottoDetail(services, motto) }}
          offset={motto.offset}
        />
      )}
    />
  );
}
