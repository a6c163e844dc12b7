import AddRounded from '@mui/icons-material/AddRounded';
import ArrowOutwardRounded from '@mui/icons-material/ArrowOutwardRounded';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import type { ReactElement } from 'react';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { OverviewCard } from '../boards/card_board.ts';
import { type OverviewCardKind, overviewCardKinds } from '../boards/overview_card_kinds.ts';
import { CardAction } from '../cards/frame/card_action.tsx';
import { ViewAllAction } from '../cards/lists/view_all_action.tsx';
import { useOverviewSummary } from '../rows/use_overview_summary.tsx';
import type { CardHost } from './card_host.ts';

interface ActionProps {
  readonly card: OverviewCard;
  readonly host: CardHost;
}

/** All of such a card is a button already, and on touch screens its corner has no room for another one. */
const pressedWhenSmall: readonly OverviewCardKind[] = ['calendar', 'almanac', 'arrange', 'progress'];

interface CardActionsOptions {
  readonly isEditing: boolean;
  readonly isTouch: boolean;
  readonly host: CardHost;
}

/** The buttons of a card, as many as its corner has to hold. */
export function cardActions(
  card: OverviewCard,
  { isEditing, isTouch, host }: CardActionsOptions,
): readonly ReactElement[] {
  const { kind, size } = card;
  const { title, isConfigurable } = overviewCardKinds[kind];
  const isSmall = size === 'small';
  if (isEditing) {
    const adjust = (
      <CardAction
        key="adjust"
        icon={<MoreHorizRounded />}
        tooltip={`调整${title}`}
        onClick={event => host.showMenu(card, belowOf(event.currentTarget))}
      />
    );
    const remove = (
      <CardAction
        key="remove"
        icon={<RemoveRounded />}
        tooltip={`移除${title}`}
        onClick={() => host.remove(card)}
      />
    );
    return isSmall ? [adjust] : [adjust, remove];
  }

  // Beside the month its day leads to the calendar.
  if (kind === 'calendar' && size === 'medium') return [];
  const actions: ReactElement[] = [];
  if (kind === 'notes') {
    const create = () => host.createNote();
    actions.push(<CardAction key="create" icon={<AddRounded />} tooltip="新建便签" onClick={create} />);
  }
  if (isConfigurable) {
    const configure = () => host.configure(card);
    const tooltip = `${title}设置`;
    actions.push(
      <CardAction key="configure" icon={<SettingsOutlined />} tooltip={tooltip} onClick={configure} />,
    );
  }
  const isPressed = kind === 'weather' || (isSmall && pressedWhenSmall.includes(kind));
  if (isSmall && (kind === 'dates' || kind === 'festivals')) {
    const open = () => host.open(card);
    actions.push(<ViewAllAction key="open" isFestivals={kind === 'festivals'} onClick={open} />);
  } else if (!kind.endsWith('Clock') && !(isTouch && isPressed)) {
    const Open = kind === 'agenda' || kind === 'todo' ? OpenCountedAction : OpenAction;
    actions.push(<Open key="open" {...{ card, host }} />);
  }
  return actions;
}

function OpenAction({ card, host, count }: ActionProps & { readonly count?: number | undefined }) {
  const { kind } = card;
  const { title } = overviewCardKinds[kind];
  const Icon = kind === 'calendar' ? CalendarMonthOutlined : ArrowOutwardRounded;
  return (
    <CardAction
      icon={<Icon />}
      tooltip={count === undefined ? `查看${title}` : `查看${title}，共${count}项`}
      onClick={() => host.open(card)}
    />
  );
}

/** Says how many there are: the card has room for a few. */
function OpenCountedAction({ card, host }: ActionProps) {
  const { agenda, todos } = useOverviewSummary();
  const count = useNotifier<number | undefined>(
    card.kind === 'todo' ? todos : agenda,
    () => (card.kind === 'todo' ? todos.value : agenda.value?.rows)?.length,
  );
  return <OpenAction {...{ card, host, count }} />;
}

function belowOf(button: Anchor): Point {
  const { left, bottom } = button.getBoundingClientRect();
  return { left, top: bottom };
}
