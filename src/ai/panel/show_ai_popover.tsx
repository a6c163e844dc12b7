import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { type AssistantRequest, assistantEntryKey } from '../../app_state/assistant_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import { currentChatSession } from '../conversation/current_session.ts';
import { clipboardOffers } from '../offers/clipboard_offers.ts';
import { actionHandlers } from '../routing/action_handlers.ts';
import { PlannerPanel, type PlannerPanelProps } from './planner_panel.tsx';

/** The apps whose panel is open: each has only one. */
const open = new WeakSet<Services>();

export async function showAIPopover(
  services: Services,
  { anchor, text = '' }: AssistantRequest,
): Promise<void> {
  const chat = currentChatSession(services);
  addToInput(chat, text);
  if (open.has(services)) return;
  open.add(services);
  // This also lets the app's own service fetch what it needs before the first question.
  void AiServiceClient.of(services)
    .readAbilities()
    .then(abilities => {
      services.get(assistantEntryKey).abilities.value = abilities;
    })
    // Without an answer the known abilities stay, and the first question tells why it fails.
    .catch(() => {});
  const closed = showPlannerPanel(services, { chat, actions: actionHandlers }, anchor);
  void clipboardOffers(services)
    .offerInPanel(() => chat.inputText.value)
    .then(copied => addToInput(chat, copied ?? ''));
  await closed;
  open.delete(services);
}

function addToInput({ inputText }: AiChatSession, text: string): void {
  inputText.value = [inputText.value, text].filter(part => part.trim() !== '').join('\n');
}

/** Opens the panel at a control or in the middle of a wide window; on phones as a sheet. */
export async function showPlannerPanel(
  services: Services,
  content: Omit<PlannerPanelProps, 'onClose'>,
  anchor: Anchor | undefined,
): Promise<void> {
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet('Corvi助手', close => <PlannerPanel {...content} onClose={() => close(null)} />, {
      anchor,
      isTitleHidden: true,
      maxWidth: 520,
      filledHeight: 640,
      // What was written stays in the conversation, so closing loses nothing.
      hasUnsavedText: () => false,
    });
}
