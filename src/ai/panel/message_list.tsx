import CircularProgress from '@mui/material/CircularProgress';
import { memo, useEffect, useRef, useState } from 'react';
import { useEndInSight } from '../../ui_common/scroll/use_end_in_sight.tsx';
import type { AiChatMessage } from '../conversation/messages.ts';
import { buildMessageContent, type MessageActions } from './message_content.tsx';
import styles from './message_list.module.css';

interface MessageListProps {
  readonly messages: readonly AiChatMessage[];
  readonly actions: MessageActions;
}

/** How many messages are drawn at first. Earlier ones come as somebody scrolls up to them. */
const drawnAtOnce = 30;

export function MessageList({ messages, actions }: MessageListProps) {
  const [hidden, setHidden] = useState(() => Math.max(0, messages.length - drawnAtOnce));
  const lastQuestion = messages.findLast(({ isUser }) => isUser);
  const scroller = useEndInSight(lastQuestion?.id);
  return (
    <div ref={scroller} className={styles.scroller} role="log" aria-label="对话">
      <div className={styles.messages}>
        {hidden > 0 && (
          <EarlierMessages key={hidden} onNear={() => setHidden(Math.max(0, hidden - drawnAtOnce))} />
        )}
        {messages.slice(hidden).map(message => (
          <MessageRow key={message.id} message={message} actions={actions} />
        ))}
      </div>
    </div>
  );
}

function EarlierMessages({ onNear }: { readonly onNear: () => void }) {
  const mark = useRef<HTMLDivElement>(null);
  const near = useRef(onNear);
  useEffect(() => {
    if (!mark.current) return;
    const observer = new IntersectionObserver(entries => entries.at(-1)?.isIntersecting && near.current(), {
      scrollMargin: '800px',
    });
    observer.observe(mark.current);
    return () => observer.disconnect();
  }, []);
  return <div ref={mark} />;
}

interface MessageRowProps {
  readonly message: AiChatMessage;
  readonly actions: MessageActions;
}

const MessageRow = memo(function MessageRow({ message, actions }: MessageRowProps) {
  const { isUser, pending, content } = message;
  const isGrowing = !isUser && pending && content.kind !== 'text';
  return (
    // Screen readers hear an answer once, when all of it is there.
    <div className={isUser ? styles.own : styles.given} aria-hidden={isGrowing || undefined}>
      {isGrowing && <CircularProgress size={14} thickness={4.7} className={styles.ring ?? ''} />}
      {buildMessageContent(message, actions)}
    </div>
  );
});
