import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import type { AiChatMessage, AnswerLink } from '../conversation/messages.ts';
import { LeavePlanCard } from '../dates/leave_plan_card.tsx';
import { ChatMarkdown } from './chat_markdown.tsx';
import { ChatBubble, ChatStatusLine } from './chat_parts.tsx';
import styles from './message_content.module.css';

/** What can be done in a message. */
export interface MessageActions {
  retry(message: AiChatMessage): void;
  openLink(link: AnswerLink): void;
}

/** A new kind of message gets its view here. */
export function buildMessageContent(message: AiChatMessage, actions: MessageActions): ReactNode {
  const { content, isUser, pending } = message;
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
    case 'markdown':
      return (
        <ChatBubble isUser={isUser}>
          <ChatMarkdown text={content.markdown} isGrowing={pending} />
        </ChatBubble>
      );
    case 'leavePlan':
      return (
        <ChatBubble isUser={isUser}>
          <LeavePlanCard plan={content.plan} />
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
