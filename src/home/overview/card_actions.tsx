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
import { overviewCardKinds } from '../boards/overview_card_kinds.ts';
import { CardAction } from '../cards/frame/card_action.tsx';
import { ViewAllAction } from '../cards/lists/view_all_action.tsx';
import { useOverviewSummary } from '../rows/use_overview_summary.tsx';
import type { CardHost } from './card_host.ts';
import type { CardButtonProps, OpenButtonProps, OverviewCardInfo } from './overview_card_info.tsx';

/** The buttons of a card while cards are arranged. A small card has room for one. */
export function cardEditingActions(card: OverviewCard, host: CardHost): readonly ReactElement[] {
  const { title } = overviewCardKinds[card.kind];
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
  return card.size === 'small' ? [adjust] : [adjust, remove];
}

interface CardActionsOptions {
  readonly info: OverviewCardInfo;
  readonly isTouch: boolean;
  readonly host: CardHost;
}

/** The buttons of a card: as few as its corner has room for. */
export function cardActions(
  card: OverviewCard,
  { info: { page, FirstButton }, isTouch, host }: CardActionsOptions,
): readonly ReactElement[] {
  const { title, isConfigurable } = overviewCardKinds[card.kind];
  const actions: ReactElement[] = [];
  if (FirstButton) actions.push(<FirstButton key="first" host={host} />);
  if (isConfigurable) {
    const configure = () => host.configure(card);
    const tooltip = `${title}设置`;
    actions.push(
      <CardAction key="configure" icon={<SettingsOutlined />} tooltip={tooltip} onClick={configure} />,
    );
  }
  if (page && (page.hasButton?.(card.size, isTouch) ?? true)) {
    const { Button = OpenAction } = page;
    actions.push(<Button key="open" card={card} onClick={() => host.open(card, page.open)} />);
  }
  return actions;
}

export function CreateNoteAction({ host }: CardButtonProps) {
  return <CardAction icon={<AddRounded />} tooltip="新建便签" onClick={() => host.createNote()} />;
}

interface OpenActionProps extends OpenButtonProps {
  readonly Icon?: typeof ArrowOutwardRounded;
  /** How many items there are, of which the card has room for a few. */
  readonly count?: number | undefined;
}

function OpenAction({ card, onClick, Icon = ArrowOutwardRounded, count }: OpenActionProps) {
  const { title } = overviewCardKinds[card.kind];
  const tooltip = count === undefined ? `查看${title}` : `查看${title}，共${count}项`;
  return <CardAction icon={<Icon />} tooltip={tooltip} onClick={onClick} />;
}

export function OpenCalendarAction(props: OpenButtonProps) {
  return <OpenAction {...props} Icon={CalendarMonthOutlined} />;
}

export function OpenAgendaAction(props: OpenButtonProps) {
  const { agenda } = useOverviewSummary();
  return <OpenAction {...props} count={useNotifier(agenda, () => agenda.value?.rows.length)} />;
}

export function OpenTodosAction(props: OpenButtonProps) {
  const { todos } = useOverviewSummary();
  return <OpenAction {...props} count={useNotifier(todos, () => todos.value?.length)} />;
}

export function OpenDatesAction(props: OpenButtonProps) {
  if (props.card.size !== 'small') return <OpenAction {...props} />;
  return <ViewAllAction isFestivals={props.card.kind === 'festivals'} onClick={props.onClick} />;
}

function belowOf(button: Anchor): Point {
  const { left, bottom } = button.getBoundingClientRect();
  return { left, top: bottom };
}
