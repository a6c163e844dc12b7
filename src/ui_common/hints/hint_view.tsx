/*
 * Draws the text of a hint in a Popper beside its control, with a Grow transition for coming and
 * going. The owner keeps the view mounted while `isShown` is false, so that the Popper can play
 * the fading before it removes the text. Escape is reported to the owner, which ends the hint
 * through its timing.
 */
import Grow from '@mui/material/Grow';
import Popper from '@mui/material/Popper';
import { type ReactNode, useEffect } from 'react';
import styles from './hint_view.module.css';

export interface HintPlace {
  readonly control: HTMLElement;
  readonly isTouched: boolean;
  /** Whether the hint is to be seen. Otherwise it is fading, or gone. */
  readonly isShown: boolean;
}

export interface HintViewProps {
  readonly id: string;
  readonly title: ReactNode;
  readonly placement: 'bottom' | 'right' | undefined;
  readonly place: HintPlace;
  readonly onEscape: () => void;
  readonly setPlace: (place: null) => void;
}

export function HintView({ id, title, placement, place, onEscape, setPlace }: HintViewProps) {
  const { control, isTouched, isShown } = place;

  // The document is listened to only while the hint shows. The focus may be anywhere when the
  // mouse brought the hint, so a listener on the control would miss the key. The cleanup also runs
  // when `onEscape` changes, which keeps it at one listener.
  useEffect(() => {
    if (!isShown) return;
    const press = (event: KeyboardEvent) => event.key === 'Escape' && onEscape();
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, [isShown, onEscape]);

  // A hint whose page was hidden must not show again together with the page.
  useEffect(() => () => setPlace(null), [setPlace]);

  return (
    <Popper
      id={id}
      open={isShown}
      anchorEl={control}
      placement={placement}
      transition
      className={styles.layer}
    >
      {({ TransitionProps }) => (
        <Grow {...TransitionProps} timeout={200}>
          <div className={isTouched ? `${styles.hint} ${styles.touched}` : styles.hint}>{title}</div>
        </Grow>
      )}
    </Popper>
  );
}
