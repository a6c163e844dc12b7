import { deviceKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { readInput } from '../input/read_input.ts';
import { actionHandlers } from '../routing/action_handlers.ts';
import { answerInput } from '../routing/submit.ts';
import { AiChatSession } from './ai_chat_session.ts';

const aiChatSessionKey = new ServiceKey<AiChatSession>('aiChatSession');

/** The one conversation of the app. It begins when the assistant is first opened, and belongs to one account alone. */
export function currentChatSession(services: Services): AiChatSession {
  const known = services.find(aiChatSessionKey);
  if (known) return known;
  const chat: AiChatSession = new AiChatSession({
    clock: services.get(deviceKey).clock,
    readInput: (sent, rows) => readInput(services, { chat, sent, rows }),
    answer: (input, rows) => answerInput({ services, chat, handlers: actionHandlers, input }, rows),
  });
  services.provide(aiChatSessionKey, chat);
  const users = services.find(userManagerKey);
  let owner = users?.currentUser?.id;
  users?.sessionChangeCount.listen(() => {
    const previous = owner;
    owner = users.currentUser?.id;
    const hasLeft = previous !== undefined && owner !== previous;
    if (hasLeft || users.signingOut.value) chat.clear();
  });
  return chat;
}
