import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { PlanContent } from './confirm_plan.ts';
import styles from './record_cards.module.css';

interface PlanConfirmCardProps<Content extends PlanContent> {
  readonly card: ChatCard<Content>;
  /** Makes the change with `confirmPlan`. */
  readonly confirm: (services: Services, card: ChatCard<Content>) => Promise<void>;
}

const deletion = /^delete(?:_timetable|_course)?$/;

/** A proposed change of notes, records or the timetable, to read before it is made. */
export function PlanConfirmCard<Content extends PlanContent>({
  card,
  confirm,
}: PlanConfirmCardProps<Content>) {
  const services = useContext(ServicesContext);
  const { content, isWorking } = card;
  const { title, preview, error, isDone = false, plan } = content;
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
          color={deletion.test(plan.operation) ? 'error' : 'primary'}
          onClick={() => void confirm(services, card)}
        >
          {isDone ? '已完成' : isWorking ? '正在保存…' : `确认${title}`}
        </SaveButton>
      </footer>
    </article>
  );
}
