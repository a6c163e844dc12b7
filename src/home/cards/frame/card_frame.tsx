import type { ComponentProps, ReactNode } from 'react';
import styles from './card_frame.module.css';

interface CardFrameProps extends Omit<ComponentProps<'section'>, 'title'> {
  /** What the card is called: its heading, or else what a screen reader says. */
  readonly title: string;
  readonly hasHeading?: boolean;
  /** Stands beside the heading, if it has a text. */
  readonly note?: string | undefined;
  /** `CardAction`s, which come with the pointer. Where none hovers they are always there. */
  readonly actions?: ReactNode;
  /** What stays in sight, such as a choice. */
  readonly fixedAction?: ReactNode;
  /** The actions stay in sight, and nothing else on the card answers. */
  readonly isArranged?: boolean;
  /** Pointed out for a moment. */
  readonly isHighlighted?: boolean;
  /** Lies over all of the card. */
  readonly cover?: ReactNode;
}

/** The ground of every card on a board. What it holds fills it. */
export function CardFrame({
  title,
  hasHeading = false,
  note,
  actions,
  fixedAction,
  isArranged = false,
  isHighlighted = false,
  cover,
  className = '',
  children,
  ...props
}: CardFrameProps) {
  const buttons = actions && <div className={styles.actions}>{actions}</div>;
  return (
    <section
      {...props}
      aria-label={title}
      data-arranged={isArranged || undefined}
      className={`${styles.card} ${isHighlighted ? styles.highlighted : ''} ${className}`}
    >
      {hasHeading && (
        <header className={styles.header}>
          <h2 className={styles.title}>
            {title} {note && <span className={styles.note}>{note}</span>}
          </h2>
          {buttons}
          {fixedAction}
        </header>
      )}
      <div inert={isArranged} className={styles.body}>
        {children}
      </div>
      {!hasHeading && buttons}
      {!hasHeading && fixedAction && <div className={styles.fixed}>{fixedAction}</div>}
      {cover}
    </section>
  );
}
