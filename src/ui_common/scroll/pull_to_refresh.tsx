import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import styles from './pull_to_refresh.module.css';

interface PullToRefreshProps {
  /** The mark stays until it has ended. Without it there is nothing to pull. */
  readonly onRefresh: (() => Promise<void>) | undefined;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** So far a finger has to pull, half as far as it moves. */
const enough = 56;

/** A list that scrolls, and asks for what is new when a finger pulls it down at its top. */
export function PullToRefresh({ onRefresh, className = '', children }: PullToRefreshProps) {
  const area = useRef<HTMLDivElement>(null);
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
      ({ touches }) => {
        start = element.scrollTop <= 0 && touches.length === 1 ? (touches[0]?.clientY ?? null) : null;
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
        // Up it scrolls, and then this is no pull any more.
        if (y <= start && distance === 0) start = null;
        else if (event.cancelable) {
          event.preventDefault();
          pull(Math.min(Math.max(y - start, 0) / 2, enough));
        }
      },
      { signal, passive: false },
    );
    const letGo = ({ type }: TouchEvent) => {
      if (type === 'touchend' && distance >= enough) void refresh();
      start = null;
      pull(0);
    };
    element.addEventListener('touchend', letGo, { signal });
    element.addEventListener('touchcancel', letGo, { signal });
    return () => listening.abort();
  }, [canPull]);

  const shown = isBusy ? enough : pulled;
  return (
    <div ref={area} className={`${styles.area} ${className}`}>
      <div className={styles.mark} style={{ height: shown }}>
        {shown > 0 && (
          <CircularProgress
            size={24}
            aria-label="刷新"
            {...(!isBusy && { variant: 'determinate', value: (shown / enough) * 100 })}
          />
        )}
      </div>
      {children}
    </div>
  );
}
