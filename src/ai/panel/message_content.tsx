import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import { AnswerMarkdown } from '../../ui_common/markdown/answer_markdown.tsx';
import { TaskBreakdownCard } from '../breakdown/task_breakdown_card.tsx';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { ChatCard } from '../conversation/chat_card.ts';
import type { AiChatMessage, AnswerLink, MessageContent } from '../conversation/messages.ts';
import { confirmCoursePlan } from '../courses/confirm_course_plan.ts';
import { LeavePlanCard } from '../dates/leave_plan_card.tsx';
import { SentPicture } from '../input/sent_picture.tsx';
import { SentSpeech } from '../input/sent_speech.tsx';
import { ConfirmChange } from '../items/confirm_change.tsx';
import { DeleteConfirmListWidget } from '../items/delete_confirm_list.tsx';
import { EventCardListWidget } from '../items/event_card_list.tsx';
import { EventListImportWidget } from '../items/event_list_import.tsx';
import { confirmLocalDataPlan } from '../records/confirm_plan.ts';
import { CreatedSpecialDays } from '../records/created_special_days.tsx';
import { PlanConfirmCard } from '../records/plan_confirm_card.tsx';
import { RecordDraftCard } from '../records/record_draft_card.tsx';
import { AnswerView } from '../schedule/answer_view.tsx';
import { ChatBubble, ChatStatusLine } from './chat_parts.tsx';
import styles from './message_content.module.css';

/** What can be done in a message. */
export interface MessageActions {
  readonly chat: AiChatSession;
  retry(message: AiChatMessage): void;
  openLink(link: AnswerLink): void;
}

/** Draws a message. A new kind gets its view here. */
export function buildMessageContent(message: AiChatMessage, actions: MessageActions): ReactNode {
  const { content, isUser, pending } = message;
  const cardOf = <Content extends MessageContent>(own: Content) =>
    new ChatCard(actions.chat, { ...message, content: own });
  switch (content.kind) {
    case 'text':
      if (!isUser && (pending || content.isStatus)) {
        return <ChatStatusLine text={content.text} inProgress={pending} />;
      }
      return (
        <ChatBubble isUser={isUser}>
          <span className={styles.text}>{content.text}</span>
          {!isUser && content.canRetry && (
            <ButtonBase className={styles.retry} onClick={() => actions.retry(message)}>
              <RefreshRounded />
              重试
            </ButtonBase>
          )}
        </ChatBubble>
      );
    case 'image':
      return <SentPicture content={content} isRead={!pending} />;
    case 'voice':
      return <SentSpeech recording={content.recording} isRead={!pending} />;
    case 'markdown':
      return (
        <ChatBubble isUser={isUser}>
          {content.holds ? (
            <AnswerView chat={actions.chat} card={cardOf(content)} isGrowing={pending} />
          ) : (
            <AnswerMarkdown text={content.markdown} isGrowing={pending} />
          )}
        </ChatBubble>
      );
    case 'leavePlan':
      return (
        <ChatBubble isUser={isUser}>
          <LeavePlanCard plan={content.plan} />
        </ChatBubble>
      );
    case 'eventCardList':
      return (
        <ChatBubble isUser={isUser}>
          <EventCardListWidget {...content} />
          {content.change && <ConfirmChange chat={actions.chat} card={cardOf(content)} />}
        </ChatBubble>
      );
    case 'deleteConfirm':
      return (
        <ChatBubble isUser={isUser}>
          <DeleteConfirmListWidget card={cardOf(content)} />
        </ChatBubble>
      );
    case 'eventListImport':
    case 'todoList':
      return (
        <ChatBubble isUser={isUser}>
          <EventListImportWidget card={cardOf(content)} />
        </ChatBubble>
      );
    case 'localDataPlan':
      return (
        <ChatBubble isUser={isUser}>
          <PlanConfirmCard card={cardOf(content)} confirm={confirmLocalDataPlan} />
        </ChatBubble>
      );
    case 'todoChecklist': {
      const card = cardOf(content);
      return (
        <ChatBubble isUser={isUser}>
          <TaskBreakdownCard
            card={card}
            isGrowing={pending}
            onStored={todo => card.memory.recordCreated([todo])}
          />
        </ChatBubble>
      );
    }
    case 'coursePlan':
      return (
        <ChatBubble isUser={isUser}>
          <PlanConfirmCard card={cardOf(content)} confirm={confirmCoursePlan} />
        </ChatBubble>
      );
    case 'recordListImport':
      return (
        <ChatBubble isUser={isUser}>
          <RecordDraftCard card={cardOf(content)} />
        </ChatBubble>
      );
    case 'specialEventCard':
      return (
        <ChatBubble isUser={isUser}>
          <CreatedSpecialDays {...content} />
        </ChatBubble>
      );
    case 'navLink':
      return (
        <ButtonBase className={styles.link} onClick={() => actions.openLink(content.link)}>
          {content.text}
          <ArrowForwardRounded />
        </ButtonBase>
      );
  }
}
