import { useContext } from 'react';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { confirmChange } from './confirm_change.ts';
import styles from './item_days.module.css';

interface ConfirmChangeProps {
  readonly chat: AiChatSession;
  readonly card: ChatCard<ContentOf<'eventCardList'>>;
}

/** The button below a proposed change. */
export function ConfirmChange({ chat, card }: ConfirmChangeProps) {
  const services = useContext(ServicesContext);
  const { isDone = false } = card.content;
  return (
    <footer className={styles.footer}>
      <SaveButton
        saving={card.isWorking}
        disabled={isDone}
        onClick={() => void confirmChange(services, chat, card)}
      >
        {isDone ? '已完成' : '确认修改'}
      </SaveButton>
    </footer>
  );
}
