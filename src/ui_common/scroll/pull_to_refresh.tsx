import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import styles from './pull_to_refresh.module.css';

/** Fetches what is new. The mark stays until that has ended. Without this there is nothing to pull. */
type OnRefresh = (() => Promise<void>) | undefined;

interface PullToRefreshProps {
  readonly onRefresh: OnRefresh;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** Pixels that the mark has to be pulled. It moves half as far as the finger. */
const enough = 56;

/** A list that scrolls, and asks for what is new when a finger pulls it down at its top. */
export function PullToRefresh({ onRefresh, className = '', children }: PullToRefreshProps) {
  const area = useRef<HTMLDivElement>(null);
  return (
    <div ref={area} className={`${styles.area} ${className}`}>
      <PullMark area={area} onRefresh={onRefresh} />
      {children}
    </div>
  );
}

interface PullMarkProps {
  readonly area: RefObject<HTMLElement | null>;
  readonly onRefresh: OnRefresh;
  /** Whether the mark lies over what is in the area, which then stays where it is. */
  readonly floats?: boolean;
}

export function PullMark({ area, onRefresh, floats = false }: PullMarkProps) {
  const [pulled, setPulled] = useState(0);
  const [isBusy, setBusy] = useState(false);
  const canPull = onRefresh !== undefined && !isBusy;

  const refresh = useEffectEvent(async () => {
    setBusy(true);
    await onRefresh?.().finally(() => setBusy(false));
  });

  useEffect(() => {
    const element = area.current;
    if (!element || !canPull) return;
    const listening = new AbortController();
    const { signal } = listening;
    let start: number | null = null;
    let distance = 0;
    const pull = (to: number) => {
      distance = to;
      setPulled(to);
    };
    element.addEventListener(
      'touchstart',
      ({ touches, target }) => {
        const [touch, second] = touches;
        start = touch && !second && canBePulled(target, element) ? touch.clientY : null;
      },
      { signal, passive: true },
    );
    element.addEventListener(
      'touchmove',
      event => {
        const y = event.touches[0]?.clientY;
        // Something in the list is being dragged or swiped.
        if (event.defaultPrevented) start = null;
        if (start === null || y === undefined) return;
        // A finger that moves up scrolls, and pulls no more.
        if (y <= start && distance === 0) start = null;
        else if (floats || event.cancelable) {
          if (!floats) event.preventDefault();
          pull(Math.min(Math.max(y - start, 0) / 2, enough));
        }
      },
      // A whole page must not wait for this each time it is scrolled.
      { signal, passive: floats },
    );
    const letGo = ({ type }: TouchEvent) => {
      if (type === 'touchend' && distance >= enough) void refresh();
      start = null;
      pull(0);
    };
    element.addEventListener('touchend', letGo, { signal });
    element.addEventListener('touchcancel', letGo, { signal });
    return () => listening.abort();
  }, [area, canPull, floats]);

  const shown = isBusy ? enough : pulled;
  return (
    <div className={floats ? styles.floating : styles.mark} style={{ height: shown }}>
      {shown > 0 && (
        <CircularProgress
          size={24}
          aria-label="刷新"
          {...(!isBusy && { variant: 'determinate', value: (shown / enough) * 100 })}
        />
      )}
    </div>
  );
}

/**
 * Whether a finger that begins here can pull the area: everything in between is at its top, and nothing there is moved
 * up and down by hand.
 */
function canBePulled(target: EventTarget | null, area: Element): boolean {
  if (!(target instanceof Element) || !area.contains(target)) return false;
  for (let element: Element | null = target; element; element = element.parentElement) {
    const { touchAction } = getComputedStyle(element);
    if (element.scrollTop > 0 || !/auto|manipulation|pan-y|pan-down/.test(touchAction)) return false;
    if (element === area) return true;
  }
  return false;
}
