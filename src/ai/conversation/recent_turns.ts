import type { RecentTurn } from './action_context.ts';
import type { AiChatMessage, MessageContent } from './messages.ts';

interface TurnLimits {
  readonly maxChars?: number;
  readonly maxTurns?: number;
}

/** What was said before the question, the oldest first. */
export function recentTurns(
  messages: readonly AiChatMessage[],
  question: string,
  { maxChars = 240, maxTurns = 10 }: TurnLimits = {},
): readonly RecentTurn[] {
  const asked = messages.findLastIndex(
    ({ isUser, content }) => isUser && spokenText(content) === question.trim(),
  );
  const said = messages.slice(0, asked < 0 ? undefined : asked).flatMap(message => {
    const text = message.pending ? '' : spokenText(message.content);
    return text === ''
      ? []
      : ({ role: message.isUser ? 'user' : 'assistant', content: cutText(text, maxChars) } as const);
  });
  return said.slice(-maxTurns);
}

/** On one line, and not longer than that. */
export function cutText(text: string, most: number): string {
  const line = text.replace(/\s+/g, ' ').trim();
  return line.length > most ? `${line.slice(0, most)}...` : line;
}

/** Empty for what belongs to the form of the conversation: steps, failures, links, cards. */
function spokenText(content: MessageContent): string {
  switch (content.kind) {
    case 'text':
      return content.isStatus || content.canRetry ? '' : content.text.trim();
    case 'markdown':
      return content.markdown.trim();
    default:
      return '';
  }
}
