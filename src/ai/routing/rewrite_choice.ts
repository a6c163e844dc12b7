import type { ConversationMemory } from '../conversation/conversation_memory.ts';

/** What the user was asked to choose from is remembered under this title. */
export const choicesTitle = '待选的事项';

/** 彩排, after the question which one is meant, is 彩排那个. */
export function rewriteChoice(text: string, { contextEntities: [newest] }: ConversationMemory): string {
  const isChoice = newest?.title === choicesTitle && newest.preview.includes(text.trim());
  return isChoice ? `${text.trim()}那个` : text;
}
