import type { ConversationMemory } from '../conversation/conversation_memory.ts';

/** Items from which the user was asked to choose are remembered under this title. */
export const choicesTitle = '待选的事项';

/** Completes an answer to the question which item is meant: 彩排 becomes 彩排那个. */
export function rewriteChoice(text: string, { contextEntities: [newest] }: ConversationMemory): string {
  const isChoice = newest?.title === choicesTitle && newest.preview.includes(text.trim());
  return isChoice ? `${text.trim()}那个` : text;
}
