import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { newPlaceOf, tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { breakdownContent } from './breakdown_card.ts';
import { BreakdownSheetState } from './breakdown_sheet.ts';
import { TaskBreakdownCard } from './task_breakdown_card.tsx';

/** Shows a todo and the steps proposed for it, which are its checklist here, in a sheet of their own. */
export async function showTaskBreakdown(
  services: Services,
  todo: TodoItem,
  { isNew }: { readonly isNew: boolean },
): Promise<void> {
  const stored = await services
    .get(presenterKey)
    .showAdaptiveFormSheet<TodoItem>(
      '任务分解',
      close => <BreakdownSheet todo={todo} isNew={isNew} onStored={close} />,
      { isTitleHidden: true, maxWidth: 420 },
    );
  if (stored && isNew) tellWhereHidden(services, newPlaceOf(stored));
}

interface BreakdownSheetProps {
  readonly todo: TodoItem;
  readonly isNew: boolean;
  readonly onStored: (todo: TodoItem) => void;
}

function BreakdownSheet({ todo, isNew, onStored }: BreakdownSheetProps) {
  const card = useViewState(BreakdownSheetState, breakdownContent(todo, isNew));
  return <TaskBreakdownCard card={card} onStored={onStored} />;
}
