import { ClockCard } from '../../../tools/clocks/clock_card.tsx';
import type { ClockKind } from '../../../tools/clocks/clock_options.ts';
import type { CardProps } from '../card_props.ts';

interface ClockBoardCardProps extends CardProps {
  readonly kind: ClockKind;
}

/** How much of the card's buttons lies over the clock: a round one leaves the corner free. */
const insets: Readonly<Record<ClockKind, number>> = { flipClock: 0.5, analogClock: 0, worldClock: 1 };

/** 翻页时钟, 模拟时钟 or 世界时钟. */
export function ClockBoardCard({ kind, size, now, options, actions, cornerInset }: ClockBoardCardProps) {
  return (
    <ClockCard
      {...{ kind, options }}
      size={size === 'extraLarge' ? 'large' : size}
      time={now}
      isLive={actions !== null}
      topInset={insets[kind] * cornerInset}
    />
  );
}
