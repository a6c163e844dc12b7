import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { useEndOnBack } from '../dialogs/use_end_on_back.tsx';
import type { SegmentIcon } from '../segments/segment.tsx';
import styles from './swipe_cell.module.css';
import { SwipeGesture } from './swipe_cell.ts';

export interface SwipeAction {
  readonly label: string;
  readonly icon: SegmentIcon;
  /** The ground of the button, as style sheets name colours. */
  readonly color: string;
  readonly run: () => unknown;
}

interface SwipeCellProps {
  /** What can be done when the row is swiped to the right. */
  readonly startActions: () => readonly SwipeAction[];
  /** What can be done when the row is swiped to the left. Swiped all the way, it does the first of these. */
  readonly endActions: () => readonly SwipeAction[];
  readonly children: ReactNode;
}

const actionWidth = 68;

/** The content of a row that a finger moves aside, to reach what can be done with it. */
export function SwipeCell({ startActions, endActions, children }: SwipeCellProps) {
  const cell = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [gesture] = useState(() => new SwipeGesture());
  const [isMoved, setMoved] = useState(false);
  /** Whether the row has come to rest with its actions in sight. */
  const [isOpen, setOpen] = useState(false);
  const [start, end] = isMoved ? [startActions(), endActions()] : [[], []];

  const size = () => ({
    width: cell.current?.offsetWidth ?? 0,
    startActions: startActions().length * actionWidth,
    endActions: endActions().length * actionWidth,
  });
  const place = (isGliding: boolean) => {
    if (!content.current || !cell.current) return;
    // On a narrow row the actions of the other edge would look out from below.
    if (gesture.offset !== 0) cell.current.dataset.side = gesture.offset < 0 ? 'end' : 'start';
    content.current.style.transition = isGliding ? 'translate 240ms var(--cv-swipe)' : '';
    content.current.style.translate = gesture.offset === 0 ? '' : `${gesture.offset}px`;
  };
  const settle = () => {
    place(true);
    setOpen(gesture.offset !== 0);
    if (gesture.offset === 0) setMoved(false);
  };
  const close = () => {
    gesture.close();
    settle();
  };
  const release = (event: PointerEvent) => {
    if (event.pointerType === 'mouse') return;
    const isFull = gesture.end(size());
    settle();
    if (isFull) void endActions()[0]?.run();
  };
  useEndOnBack(isOpen, close);

  useEffect(() => {
    const element = content.current;
    // Otherwise the browser takes the swipe for one of its own, and the next tap for the end of that.
    const hold = (event: TouchEvent) => {
      if (gesture.isSwiping && event.cancelable) event.preventDefault();
    };
    element?.addEventListener('touchmove', hold, { passive: false });
    return () => element?.removeEventListener('touchmove', hold);
  }, [gesture]);

  useEffect(() => {
    if (!isMoved) return;
    const press = ({ target }: Event) => {
      if (cell.current?.contains(target as Node)) return;
      gesture.close();
      if (content.current) content.current.style.translate = '';
      setOpen(false);
      setMoved(false);
      if (target instanceof Element && target.closest(`.${styles.cell}`)) ignoreClick();
    };
    window.addEventListener('pointerdown', press, { capture: true });
    return () => window.removeEventListener('pointerdown', press, { capture: true });
  }, [isMoved, gesture]);

  return (
    <div ref={cell} className={styles.cell}>
      {isMoved && <Actions className={styles.start} actions={start} onDone={close} />}
      {isMoved && <Actions className={styles.end} actions={end} onDone={close} />}
      <div
        ref={content}
        className={isMoved ? `${styles.content} ${styles.moved}` : styles.content}
        onPointerDown={event => {
          if (event.pointerType !== 'mouse' && event.isPrimary)
            gesture.begin(pointOf(event), event.timeStamp);
        }}
        onPointerMove={event => {
          if (event.pointerType === 'mouse' || !gesture.moveTo(pointOf(event), event.timeStamp, size()))
            return;
          event.currentTarget.setPointerCapture(event.pointerId);
          setMoved(true);
          place(false);
        }}
        onPointerUp={release}
        onPointerCancel={release}
      >
        {children}
        {isMoved && <button type="button" className={styles.cover} aria-label="收起" onClick={close} />}
      </div>
    </div>
  );
}

/** Ignores the next click. Whoever presses another row while one is open only wants to close that. */
function ignoreClick(): void {
  const done = new AbortController();
  const { signal } = done;
  const ignore = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
    done.abort();
  };
  window.addEventListener('click', ignore, { capture: true, signal });
  // A finger that scrolled has not clicked.
  window.addEventListener('pointerdown', () => done.abort(), { capture: true, signal });
}

interface ActionsProps {
  readonly className: string | undefined;
  readonly actions: readonly SwipeAction[];
  readonly onDone: () => void;
}

function Actions({ className = '', actions, onDone }: ActionsProps) {
  return (
    <div className={`${styles.actions} ${className}`} style={{ width: actions.length * actionWidth }}>
      {actions.map(({ label, icon: Icon, color, run }) => (
        <button
          key={label}
          type="button"
          aria-label={label}
          className={styles.action}
          style={{ width: actionWidth }}
          onClick={() => {
            onDone();
            void run();
          }}
        >
          <span className={styles.badge} style={{ background: color }}>
            <Icon />
          </span>
          <span className={styles.label} style={{ color }}>
            {label}
          </span>
        </button>
      ))}
    </div>
  );
}

function pointOf({ clientX, clientY }: PointerEvent) {
  return { left: clientX, top: clientY };
}
