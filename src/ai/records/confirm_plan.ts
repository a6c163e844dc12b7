import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf, MessageContent } from '../conversation/messages.ts';
import { applyLocalDataPlan } from './local_data_plan.ts';
import type { ProposedChange } from './record_cards.ts';
import { rememberLocalData } from './remember_local_data.ts';

/** A card with a proposed change of any kind. */
export type PlanContent = Extract<MessageContent, ProposedChange>;

/**
 * Makes a proposed change, which cannot be done again once it has succeeded. A `FormatError` tells the user why it was
 * refused.
 */
export function confirmPlan(card: ChatCard<PlanContent>, apply: () => Promise<void>): Promise<void> {
  return card.run(async () => {
    if (card.content.isDone) return;
    card.change({ error: '' });
    try {
      await apply();
      card.change({ isDone: true });
    } catch (error) {
      const isTold = error instanceof FormatError;
      // The message of an error may quote what the user has written, which no log may hold.
      if (!isTold && error instanceof Error)
        console.error('[PlanCard]', error.stack?.replace(error.message, ''));
      card.change({ error: isTold ? error.message : '保存失败，请稍后重试。' });
    }
  });
}

export function confirmLocalDataPlan(
  services: Services,
  card: ChatCard<ContentOf<'localDataPlan'>>,
): Promise<void> {
  const { plan } = card.content;
  return confirmPlan(card, async () => {
    await applyLocalDataPlan(services, plan);
    const touched = plan.entries.map(({ before }) => before);
    rememberLocalData(services, card.memory, touched, 'manage');
  });
}
