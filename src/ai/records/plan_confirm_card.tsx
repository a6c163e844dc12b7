import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import type { PlanCard } from './confirm_plan.ts';
import styles from './record_cards.module.css';

interface PlanConfirmCardProps {
  readonly card: PlanCard;
  readonly isDeletion?: boolean;
  /** Calls `confirmPlan`. */
  readonly onConfirm: () => Promise<void>;
}

/** A change that the assistant proposes, to read before it is made. */
export function PlanConfirmCard({ card, isDeletion = false, onConfirm }: PlanConfirmCardProps) {
  const { content, isWorking } = card;
  const { title, preview, error, isDone = false } = content;
  return (
    <article>
      <strong className={styles.title}>{title}</strong>
      <p className={styles.preview}>{preview}</p>
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      <footer className={styles.footer}>
        <SaveButton
          saving={isWorking}
          disabled={isDone}
          color={isDeletion ? 'error' : 'primary'}
          onClick={() => void onConfirm()}
        >
          {isDone ? '已完成' : isWorking ? '正在保存…' : `确认${title}`}
        </SaveButton>
      </footer>
    </article>
  );
}
