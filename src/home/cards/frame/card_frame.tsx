import type { ComponentProps, ReactNode } from 'react';
import styles from './card_frame.module.css';

interface CardFrameProps extends Omit<ComponentProps<'section'>, 'title'> {
  /** Name of the card: its heading, or else what a screen reader says. */
  readonly title: string;
  readonly hasHeading?: boolean;
  /** A text beside the heading. */
  readonly note?: string | undefined;
  /** `CardAction`s, which are seen while the pointer is on the card. Touch screens show them all the time. */
  readonly actions?: ReactNode;
  /** A control that is always seen, such as a choice. */
  readonly fixedAction?: ReactNode;
  /** Whether cards are being arranged. The actions are then always seen, and nothing else on the card answers. */
  readonly isArranged?: boolean;
  /** Whether the card is pointed out, for a moment. */
  readonly isHighlighted?: boolean;
  /** An element that lies over the whole card. */
  readonly cover?: ReactNode;
}

/** The background and frame of every card on a board. Its content fills it. */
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
