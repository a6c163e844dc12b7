import type { Services } from '../../app_state/services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { type ItemDay, itemDays } from './item_days.ts';
import { nextDayItem } from './meant_item.ts';

interface EventCardListProps {
  readonly services: Services;
  readonly items: readonly AgendaItem[];
}

/** Keeps the found items up to date. One that is gone stays as it was found. */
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
    return itemDays(
      services,
      items.map(item => asStored(services, item)),
    );
  }
}

function asStored(services: Services, item: AgendaItem): AgendaItem {
  const other = services.get(agendaItemsKey).otherItem(item.id)?.item;
  const stored = findItemById(services, item.id) ?? other ?? item;
  // The first day of a series has the id of the series.
  return item.recurrence ? nextDayItem(services, stored) : stored.copyWith({ recurrence: null });
}
