import type { SvgIconComponent } from '@mui/icons-material';
import { type ReactNode, useCallback, useEffect } from 'react';
import { createPortal } from 'react-dom';
import { deviceKey } from '../../app_state/device_services.ts';
import { usePageWindow } from '../look/use_screen.tsx';
import { useService } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import styles from './corner_card.module.css';
import { noticeCornerOf } from './notice_corner.tsx';

interface CornerCardProps {
  readonly icon: SvgIconComponent;
  readonly title: string;
  /** What the card says when it has only a line. */
  readonly summary?: string;
  /** Another text whenever there is something new to read, so that the card is seen as a whole again. */
  readonly newest?: string | undefined;
  /** A button at the end of the title. */
  readonly titleButton?: ReactNode;
  readonly text?: ReactNode;
  readonly actions?: ReactNode;
  readonly children?: ReactNode;
}

/**
 * A card that stands in the corner with others of its kind, also over an open form. Whoever types there goes on typing.
 */
export function CornerCard(props: CornerCardProps) {
  const { icon: Icon, title, summary = title, newest, titleButton, text, actions, children } = props;
  const { document } = usePageWindow();
  const corner = noticeCornerOf(document, useService(deviceKey).clock);
  const isFolded = useNotifier(corner.isFolded);
  const rail = useNotifier(corner.rail);
  // Something new is seen as a whole.
  // biome-ignore lint/correctness/useExhaustiveDependencies: these tell one from another.
  useEffect(() => corner.unfold(), [corner, summary, newest]);

  return createPortal(
    <section className={styles.card}>
      <header className={styles.header}>
        <Icon />
        <h2>
          {isFolded ? (
            <button
              type="button"
              aria-expanded={false}
              className={styles.line}
              onClick={() => corner.unfold()}
            >
              {summary}
            </button>
          ) : (
            title
          )}
        </h2>
        {titleButton}
      </header>
      {!isFolded && (
        <>
          {text && <p className={styles.text}>{text}</p>}
          {children}
          {actions && <div className={styles.buttons}>{actions}</div>}
        </>
      )}
    </section>,
    isFolded && rail ? rail : corner.element,
  );
}

/** The place of folded cards in a rail, where they cover no page. */
export function FoldedCards() {
  const { document } = usePageWindow();
  const { rail } = noticeCornerOf(document, useService(deviceKey).clock);
  const offer = useCallback(
    (place: Element | null) => {
      rail.value = place;
    },
    [rail],
  );
  return <div ref={offer} className={styles.rail} />;
}
