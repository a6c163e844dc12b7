import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { FoundItemsReview } from '../../events/operations/found_items_review.ts';
import { mayGiveUpImport, showCategoryPickerSheet } from '../../exchange/import/show_import_preview.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SheetHeader } from '../../ui_common/dialogs/sheet_header.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { AiChatSession } from '../conversation/ai_chat_session.ts';
import { ChatCard } from '../conversation/chat_card.ts';
import { todoImportCard } from '../items/event_list_import.ts';
import { EventListImportWidget } from '../items/event_list_import.tsx';
import type { ItemDrafts } from '../items/item_cards.ts';

export function foundItemsReview(services: Services): FoundItemsReview {
  return {
    async reviewEvents(events) {
      await showCategoryPickerSheet(services, events);
    },
    reviewTodos: todos => reviewTodos(services, todos),
  };
}

async function reviewTodos(services: Services, todos: readonly TodoItem[]): Promise<void> {
  const title = `共 ${todos.length} 条待办`;
  // Its card needs a conversation, but must not appear in that of the user.
  const chat = new AiChatSession({ clock: services.get(deviceKey).clock, answer: async () => {} });
  const content = { ...todoImportCard(services, todos), text: '' };
  chat.insertMessage(content);
  const [card] = chat.messages.map(message => new ChatCard(chat, { ...message, content }));
  if (!card) return;
  const isChanged = () => !card.content.isDone && card.content.todos !== content.todos;
  const mayClose = async () => !isChanged() || mayGiveUpImport(services, '待办');
  await services.get(presenterKey).showAdaptiveFormSheet(
    title,
    close => (
      <>
        <SheetHeader
          title={title}
          note="选择要导入的待办，可点击卡片编辑后确认。"
          icon={ChecklistRounded}
          color="#4caf50"
          onClose={async () => {
            if (await mayClose()) close(null);
          }}
        />
        <FoundTodos chat={chat} card={card} />
      </>
    ),
    { maxWidth: 520, isTitleHidden: true, hasUnsavedText: isChanged, mayClose },
  );
}

interface FoundTodosProps {
  readonly chat: AiChatSession;
  readonly card: ChatCard<ItemDrafts>;
}

function FoundTodos({ chat, card }: FoundTodosProps) {
  useNotifier(chat.changes, () => chat.messages);
  return <EventListImportWidget card={card} />;
}
