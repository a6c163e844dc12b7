import type { Services } from '../../app_state/services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { type ItemDay, itemDays } from './item_days.ts';

interface EventCardListProps {
  readonly services: Services;
  readonly items: readonly AgendaItem[];
}

/** Found items follow all that becomes of them. What is gone stays as it was found. */
export class EventCardListState extends ViewState<EventCardListProps> {
  days: readonly ItemDay[] = this.read();

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(eventManagerKey).revision, () => this.reload());
    this.listen(services.get(todoManagerKey).revision, () => this.reload());
    this.reload();
  }

  private reload(): void {
    this.update(() => {
      this.days = this.read();
    });
  }

  private read(): readonly ItemDay[] {
    const { services, items } = this.props;
    const agenda = services.get(agendaItemsKey);
    const asStored = (item: AgendaItem) =>
      findItemById(services, item.id) ?? agenda.otherItem(item.id)?.item ?? item;
    return itemDays(services, items.map(asStored));
  }
}
