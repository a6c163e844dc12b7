import { type ComponentType, type ReactElement, type ReactNode, useMemo } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import { useTouchScreen } from '../../ui_common/segments/use_touch_screen.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import type { OverviewCard } from '../boards/card_board.ts';
import { overviewCardKinds } from '../boards/overview_card_kinds.ts';
import type { CardActions, CardProps } from '../cards/card_props.ts';
import { cardActionWidth } from '../cards/frame/card_action.tsx';
import { CardFrame } from '../cards/frame/card_frame.tsx';
import { cardActions, cardEditingActions } from './card_actions.tsx';
import type { CardHost } from './card_host.ts';
import type { CardOnBoardProps, OverviewCardInfo } from './overview_card_info.tsx';

interface FramedCardProps extends CardOnBoardProps {
  readonly title?: string;
  readonly note?: string | undefined;
  /** Buttons in the place of those that most cards have. */
  readonly ownActions?: readonly ReactElement[];
  readonly fixedAction?: ReactNode;
  readonly draw: (given: CardProps) => ReactNode;
}

const noOptions: CardOptions = {};

export function CardOnBoard(props: FramedCardProps) {
  const { card, info, options = noOptions, chosenDate, isEditing = false, isHighlighted = false } = props;
  const { kind, size } = card;
  const { title = overviewCardKinds[kind].title, note, fixedAction, host, draw } = props;
  const { hasHeading } = info;
  const today = useToday();
  const { now } = useService(deviceKey).clock;
  const isTouch = useTouchScreen();
  const actions = useMemo(
    () => (host && !isEditing ? actionsOf(card, info, host) : null),
    [card, info, host, isEditing],
  );
  const buttons = host ? buttonsOf(props, host, isTouch) : [];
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
        // While cards are arranged, the buttons stand on the edge and cover nothing.
        cornerInset: isTouch && !isEditing && !hasHeading ? buttons.length * cardActionWidth : 0,
      })}
    </CardFrame>
  );
}

function buttonsOf(
  { card, info, isEditing, ownActions }: FramedCardProps,
  host: CardHost,
  isTouch: boolean,
): readonly ReactElement[] {
  if (isEditing) return cardEditingActions(card, host);
  return ownActions ?? cardActions(card, { info, isTouch, host });
}

/** A card that only shows its `Body`. */
export function framed(Body: ComponentType<CardProps>): ComponentType<CardOnBoardProps> {
  return props => <CardOnBoard {...props} draw={given => <Body {...given} />} />;
}

function actionsOf(card: OverviewCard, { page }: OverviewCardInfo, host: CardHost): CardActions {
  return {
    openRow: (row, anchor) => host.openRow(card, row, anchor),
    setDate: date => host.setDate(card, date),
    openDate: date => host.openDate(card, date),
    open: () => page && host.open(card, page.open),
    openTool: id => host.openTool(card, id),
    createNote: () => host.createNote(),
  };
}
