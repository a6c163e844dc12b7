import type { SkillBody } from '../../ai_client/skills.ts';
import type { ActionContext } from './action_context.ts';

/**
 * The question, with what it may refer to as data beside it: no text of an item can pass for a turn of the
 * conversation.
 */
export function contextualInput(
  question: string,
  { recentTurns, userProfile }: Pick<ActionContext, 'recentTurns' | 'userProfile'>,
): SkillBody {
  return {
    inputText: question,
    ...(recentTurns.length > 0 && { recentTurns }),
    ...(userProfile !== '' && { userProfile }),
  };
}
