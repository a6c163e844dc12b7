import type { SvgIconComponent } from '@mui/icons-material';
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { usePageWindow } from '../look/use_screen.tsx';
import styles from './notice_card.module.css';
import { keepHeard } from './use_heard_over_dialogs.tsx';

interface NoticeCardProps {
  readonly icon: SvgIconComponent;
  readonly title: string;
  /** At the end of the title. */
  readonly titleButton?: ReactNode;
  readonly text?: ReactNode;
  readonly actions?: ReactNode;
  readonly children?: ReactNode;
}

/** Stands in the corner with others of its kind, also over an open form. Whoever types there goes on typing. */
export function NoticeCard({ icon: Icon, title, titleButton, text, actions, children }: NoticeCardProps) {
  const { document } = usePageWindow();
  return createPortal(
    <section className={styles.card}>
      <header className={styles.header}>
        <Icon />
        <h2>{title}</h2>
        {titleButton}
      </header>
      {text && <p className={styles.text}>{text}</p>}
      {children}
      {actions && <div className={styles.buttons}>{actions}</div>}
    </section>,
    cornerOf(document),
  );
}

const corners = new WeakMap<Document, HTMLElement>();

/** One in each window. */
function cornerOf(page: Document): HTMLElement {
  const known = corners.get(page);
  if (known) return known;
  const corner = page.createElement('div');
  corner.className = styles.corner ?? '';
  corner.role = 'status';
  // A press takes the focus from no field.
  corner.addEventListener('mousedown', event => event.preventDefault());
  page.body.append(corner);
  keepHeard(corner);
  corners.set(page, corner);
  return corner;
}
