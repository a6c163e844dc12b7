/*
 * Draws an answer as a column of text, charts and suggestion buttons. The content of the card is
 * split into segments, and a click on a button hands its suggestion to applySuggestion. That
 * records the id in the card content, from which the button then takes its used state.
 */
import ButtonBase from '@mui/material/ButtonBase';
import { useContext, useMemo } from 'react';
import { AnswerMarkdown } from '../../ui_common/markdown/answer_markdown.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import { type AnswerSegment, answerSegmentsOf } from './answer_segments.ts';
import styles from './answer_view.module.css';
import { applySuggestion } from './apply_suggestion.ts';
import { ChartBlockCard } from './chart_block_card.tsx';

interface AnswerViewProps {
  readonly chat: AiChatSession;
  readonly card: ChatCard<MarkdownAnswer>;
  /** Whether more of the answer is still to come. */
  readonly isGrowing: boolean;
}

/** The label of a used button. The change waits on a card of its own. */
const appliedText = '请在下方确认';

/** An answer with its charts, and with buttons for what it suggests. */
export function AnswerView({ chat, card, isGrowing }: AnswerViewProps) {
  const services = useContext(ServicesContext);
  const { markdown, holds, suggestions, appliedIds = [] } = card.content;
  // The used ids are left out on purpose: they change the look of a button, not the split, so a
  // click does not parse the answer again.
  const segments = useMemo(
    () => answerSegmentsOf({ kind: 'markdown', markdown, holds, suggestions }, isGrowing),
    [markdown, holds, suggestions, isGrowing],
  );
  // The place serves as the key because one suggestion may be marked twice, which would make its
  // id a duplicate.
  const draw = (segment: AnswerSegment, place: number) => {
    if ('markdown' in segment)
      return <AnswerMarkdown key={place} text={segment.markdown} isGrowing={isGrowing} />;
    if ('chart' in segment) return <ChartBlockCard key={place} chart={segment.chart} />;
    const { suggestion } = segment;
    // Buttons with the same id are used up together.
    const isApplied = appliedIds.includes(suggestion.id);
    // A button waits until the answer is complete and its card is idle, and it cannot be used
    // twice.
    return (
      <ButtonBase
        key={place}
        className={styles.apply}
        disabled={isGrowing || isApplied || card.isWorking}
        onClick={() => applySuggestion({ services, chat, card }, suggestion)}
      >
        {isApplied ? appliedText : '应用建议'}
      </ButtonBase>
    );
  };
  return <div className={styles.answer}>{segments.map(draw)}</div>;
}
