/*
 * Draws an endless deck whose top card follows the finger and leaves to either side, with arrow
 * buttons as a second way. Pointer events go to `SwipeCardDeckState`, which decides whether the
 * card returns or leaves; its `offset` and `motion` come back as CSS variables and a class, so the
 * style sheet does the moving. The durations are shared with the state, which ends a motion by its
 * own clock and not by a browser event.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import useMediaQuery from '@mui/material/useMediaQuery';
import { type CSSProperties, memo, type PointerEvent, type ReactNode } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { useService } from '../state/services_context.tsx';
import { useViewState } from '../state/use_view_state.tsx';
import { CvAppBarActionButton } from './cv_app_bar_action_button.tsx';
import styles from './swipe_card_deck.module.css';
import { cardMotionMilliseconds, SwipeCardDeckState } from './swipe_card_deck.ts';

interface SwipeCardDeckProps {
  /** Draws the card with this number; there is one for every number, also below 0. */
  readonly card: (index: number) => ReactNode;
  /**
   * Read once, when the state is built; after that the state counts by itself.
   */
  readonly startIndex?: number;
  readonly onIndexChange?: ((index: number) => void) | undefined;
  /** Lies behind the cards. */
  readonly backdrop?: ReactNode;
  /** On wide windows; the keyboard finds the arrows in any case. */
  readonly showArrows?: boolean;
}

export function SwipeCardDeck({
  card,
  startIndex = 0,
  onIndexChange,
  backdrop,
  showArrows = false,
}: SwipeCardDeckProps) {
  const { clock } = useService(deviceKey);
  // With `noSsr` the first render already has the real answer instead of false.
  const isStill = useMediaQuery('(prefers-reduced-motion: reduce)', { noSsr: true });
  const state = useViewState(SwipeCardDeckState, { clock, startIndex, onIndexChange, isStill });
  const { index, offset, motion } = state;
  const arrow = `${styles.arrow} ${showArrows ? styles.shown : ''}`;

  // Only the first finger or the main mouse button starts a drag. The width is taken here and
  // holds for the whole drag.
  const press = (event: PointerEvent<HTMLElement>) => {
    if (event.isPrimary && event.button === 0)
      state.press(event.clientX, event.timeStamp, event.currentTarget.offsetWidth);
  };
  const move = (event: PointerEvent<HTMLElement>) => {
    // Only now, so that buttons on the card still get their taps.
    if (state.moveTo(event.clientX, event.timeStamp)) event.currentTarget.setPointerCapture(event.pointerId);
  };
  // Also serves a cancelled pointer, so that the card does not stay where it was dragged.
  const release = (event: PointerEvent) => state.release(event.timeStamp);

  // The cards are keyed by number, so a neighbour keeps its element when it becomes the top one.
  // With `index` 5 and `offset` -0.3, card 6 gives (5 - 6) * -0.3 = 0.3 and is marked as
  // uncovered; card 4 gives -0.3 and is not.
  return (
    <div className={styles.deck}>
      {backdrop}
      <div
        className={`${styles.cards} ${motion ? styles[motion] : ''}`}
        style={
          { '--offset': offset, '--time': motion && `${cardMotionMilliseconds[motion]}ms` } as CSSProperties
        }
        onPointerDown={press}
        onPointerMove={move}
        onPointerUp={release}
        onPointerCancel={release}
      >
        {[index - 1, index, index + 1].map(shown => (
          <div
            key={shown}
            className={shown === index ? styles.top : styles.below}
            // The one that the top card uncovers.
            data-uncovered={(index - shown) * offset > 0}
          >
            <Card card={card} index={shown} />
          </div>
        ))}
      </div>
      <CvAppBarActionButton
        icon={<ChevronLeftRounded />}
        tooltip="上一张"
        className={arrow}
        onClick={() => state.go(-1)}
      />
      <CvAppBarActionButton
        icon={<ChevronRightRounded />}
        tooltip="下一张"
        className={arrow}
        onClick={() => state.go(1)}
      />
    </div>
  );
}

/** Not drawn again while it moves. */
const Card = memo(({ card, index }: Pick<SwipeCardDeckProps, 'card'> & { readonly index: number }) =>
  card(index),
);
