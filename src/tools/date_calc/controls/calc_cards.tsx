import type { ReactNode } from 'react';
import { CardShell } from '../../../ui_common/cards/card_shell.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './calc_cards.module.css';

/** The cards of a tab, one below the other. */
export function CalcCardList({ children }: { readonly children: ReactNode }) {
  return <div className={styles.list}>{children}</div>;
}

interface CalcCardProps {
  readonly children: ReactNode;
  /** Whether the card shows a result, and stands out. */
  readonly highlighted?: boolean;
}

export function CalcCard({ children, highlighted = false }: CalcCardProps) {
  return (
    <CardShell className={highlighted ? `${styles.card} ${styles.highlighted}` : styles.card}>
      {children}
    </CardShell>
  );
}

/** A card that says why there is no result. */
export function CalcErrorCard({ message }: { readonly message: string }) {
  return (
    <CardShell role="alert" className={`${styles.card} ${styles.error}`}>
      {message}
    </CardShell>
  );
}

interface CalcHeaderProps {
  readonly title: string;
  readonly icon?: ReactNode;
  /** Buttons or another control. They move below the title where both do not fit side by side. */
  readonly children?: ReactNode;
}

export function CalcHeader({ title, icon, children }: CalcHeaderProps) {
  return (
    <header className={styles.header}>
      {icon}
      <h2>{title}</h2>
      {children && <div className={styles.actions}>{children}</div>}
    </header>
  );
}

interface CalcActionProps {
  readonly label: string;
  readonly icon: ReactNode;
  readonly onClick: () => void;
}

export function CalcAction({ label, icon, onClick }: CalcActionProps) {
  return (
    <CvAppBarActionButton
      icon={icon}
      tooltip={label}
      size={44}
      className={styles.action ?? ''}
      onClick={onClick}
    />
  );
}

interface ResponsivePairProps {
  readonly children: readonly [ReactNode, ReactNode];
  /** Width below which the two stand one below the other. It grows with the user's text size. */
  readonly breakpoint: number;
  /** How the two share the width. */
  readonly shares?: readonly [number, number];
}

const gap = 12;

export function ResponsivePair({ children, breakpoint, shares = [1, 1] }: ResponsivePairProps) {
  const [first, second] = shares;
  const widthOf = (share: number) => `${((breakpoint - gap) * share) / (first + second) / 16}rem`;
  return (
    <div className={styles.pair} style={{ gap }}>
      <div style={{ flex: `${first} 1 ${widthOf(first)}` }}>{children[0]}</div>
      <div style={{ flex: `${second} 1 ${widthOf(second)}` }}>{children[1]}</div>
    </div>
  );
}

/** A caption above a control, which has a name of its own for screen readers. */
export function LabelledControl({
  label,
  children,
}: {
  readonly label: string;
  readonly children: ReactNode;
}) {
  return (
    <div className={styles.labelled}>
      <span aria-hidden="true">{label}</span>
      {children}
    </div>
  );
}

export function CalcDivider() {
  return <hr className={styles.divider} />;
}
