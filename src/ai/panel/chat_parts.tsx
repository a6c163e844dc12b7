import CheckRounded from '@mui/icons-material/CheckRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import logo from '../../../assets/images/logo.svg?url';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './chat_parts.module.css';

interface AiChatHeaderProps {
  /** Missing when there is no address to write to. */
  readonly onFeedback: (() => void) | undefined;
  readonly onClearConversation: () => void;
}

export function AiChatHeader({ onFeedback, onClearConversation }: AiChatHeaderProps) {
  return (
    <header className={styles.header}>
      <img src={logo} alt="" width={36} height={36} />
      <div className={styles.greeting}>
        <strong>嗨，我是Corvi</strong>
        <small>内容由 AI 生成</small>
      </div>
      {onFeedback && (
        <CvAppBarActionButton
          icon={<FlagOutlined />}
          tooltip="反馈不当内容"
          size={44}
          iconSize={20}
          onClick={onFeedback}
        />
      )}
      <CvAppBarActionButton
        icon={<DeleteOutlineRounded />}
        tooltip="清空对话"
        size={44}
        iconSize={20}
        onClick={onClearConversation}
      />
    </header>
  );
}

interface ChatBubbleProps {
  readonly isUser: boolean;
  readonly children: ReactNode;
}

export function ChatBubble({ isUser, children }: ChatBubbleProps) {
  return <div className={`${styles.bubble} ${isUser ? styles.own : styles.given}`}>{children}</div>;
}

interface ChatStatusLineProps {
  readonly text: string;
  readonly inProgress: boolean;
}

/** A step that is under way or done. */
export function ChatStatusLine({ text, inProgress }: ChatStatusLineProps) {
  return (
    <p className={styles.status}>
      <span>
        {inProgress ? <CircularProgress size={14} thickness={4.7} aria-hidden /> : <CheckRounded />}
      </span>
      {text}
    </p>
  );
}
