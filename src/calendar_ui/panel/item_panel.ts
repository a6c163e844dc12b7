import { areLoaded } from '../../app_state/data_store.ts';
import type { Services } from '../../app_state/services.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { itemSharerKey } from '../../events/operations/item_sharer.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { isBuiltinDayItem } from '../../events/range/builtin_day_key.ts';
import { familyOf, originOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { thisItemText } from '../../events/texts/this_item_text.ts';
import { changeSharedFields } from '../../todos/actions/shared_fields.ts';
import { runTaskBreakdown } from '../../todos/breakdown/task_breakdown.ts';
import { todoFromEvent } from '../../todos/breakdown/todo_from_event.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { findSeries } from '../day/find_series.ts';
import { ShownDaysState } from '../day/shown_days.ts';
import { deleteViewEntry } from '../items/delete_view_entry.ts';
import { type ItemRights, itemRights } from '../items/item_rights.ts';
import { findItem } from './find_item.ts';
import { type ItemInfo, itemInfoOf } from './item_info.ts';
import type { ItemRef } from './item_panels.ts';

export interface ItemPanelProps {
  readonly item: ItemRef;
  readonly onClose: () => void;
}

/** State of the panel. It follows the item that it shows, and closes with a word when that is gone. */
export class ItemPanelState extends ShownDaysState<ItemPanelProps & { readonly services: Services }> {
  private found = findItem(this.props.services, this.props.item);
  private isClosing = false;

  /** What the panel says of the item; null until that has been read. */
  get info(): ItemInfo | null {
    return this.found && itemInfoOf(this.props.services, this.found);
  }

  /** The todo as it is stored; null for events. */
  get todo(): TodoItem | null {
    return this.found?.series instanceof TodoItem ? this.found.series : null;
  }

  override start(): void {
    super.start();
    const { services } = this.props;
    // Todos without a date are on no day, so that no change of days tells of them.
    this.listen(services.get(todoManagerKey).revision, () => this.refresh());
    this.listen(services.get(todoTagManagerKey).revision, () => this.refresh());
    this.refresh();
  }

  /** What the user may do with the item; null until that has been read. */
  get rights(): ItemRights | null {
    const { services, item } = this.props;
    return this.found && itemRights(services, item, this.found);
  }

  /** Opens the form. The panel closes first, since the day that it shows may be another one afterwards. */
  edit(): void {
    const { services, item, onClose } = this.props;
    onClose();
    void services.get(itemEditorKey).editViewEntry(item);
  }

  share(): void {
    const { services, onClose } = this.props;
    const { found } = this;
    onClose();
    if (found) services.find(itemSharerKey)?.shareItem(found.item);
  }

  /**
   * Whether the item can become a todo. Birthdays and festivals are nothing to do; notes and records have forms of
   * their own.
   */
  get canBecomeTodo(): boolean {
    const { item, series } = this.found ?? {};
    const isOther = this.props.services.get(agendaItemsKey).otherItem(this.props.item.id) !== null;
    const isOrdinary = series instanceof CalendarEvent && (series.specialData?.type ?? 'none') === 'none';
    return isOrdinary && !isBuiltinDayItem(series) && item?.title.trim() !== '' && !isOther;
  }

  /** Makes a todo with steps of the event, which stays as it is. */
  async convertEventToTodoWithBreakdown(): Promise<void> {
    const { item, series } = this.found ?? {};
    if (!(item instanceof CalendarEvent) || !(series instanceof CalendarEvent)) return;
    const { services } = this.props;
    await runTaskBreakdown(services, todoFromEvent(services, item, series), { isNew: true });
  }

  copy(text: string): void {
    void copyTextWithToast(this.props.services, text, this);
  }

  async toggleStar(): Promise<void> {
    const { todo } = this;
    if (!todo) return;
    await changeSharedFields(this.props.services, todo.id, stored => stored.copyWith({ star: !todo.star }));
  }

  /**
   * Deletes the item. The panel then closes without saying that the item is gone, as it would when somebody else had
   * deleted it.
   */
  async remove(): Promise<void> {
    if (this.isClosing) return;
    this.isClosing = true;
    const { services, item, onClose } = this.props;
    let isDeleted = false;
    try {
      isDeleted = await deleteViewEntry(services, item);
    } finally {
      this.isClosing = isDeleted;
    }
    if (this.isGone) return;
    if (isDeleted) onClose();
    else this.refresh();
  }

  protected override get shownDays() {
    const first = this.found?.item.deviceStart() ?? this.today;
    return { first, last: this.found?.item.deviceEnd() ?? first };
  }

  protected override refresh(): void {
    const found = findItem(this.props.services, this.props.item);
    // Until it is certain that the item is gone, what was shown last stays in sight.
    if (found) this.found = found;
    else void this.closeIfGone();
    super.refresh();
  }

  /** Whether the event has moved to another account, where it is made anew. The user has been told of that. */
  private get hasMoved(): boolean {
    const { services, item } = this.props;
    const family = familyOf(item.id);
    const { events } = services.get(eventManagerKey);
    return !findSeries(services, item) && events.some(({ id }) => familyOf(id) === family);
  }

  /**
   * Whether the day has become a todo of its own, as when it was ticked and earlier ones were left out. The user knows
   * of that.
   */
  private get hasOwnTodo(): boolean {
    const { services, item } = this.props;
    const [series, day] = [findSeries(services, item), this.found?.item.start];
    const place = series instanceof TodoItem && day && originOf(series, day);
    return Boolean(place) && services.get(todoManagerKey).todos.some(({ id }) => id.startsWith(`${place}`));
  }

  private async closeIfGone(): Promise<void> {
    if (this.isClosing) return;
    this.isClosing = true;
    const { services, item, onClose } = this.props;
    const isTodo = item.kind === 'todo';
    const store = isTodo ? services.get(todoManagerKey) : services.get(eventManagerKey);
    // Shortly after the start the item may only not have been read yet.
    const isLoaded = await areLoaded(store);
    this.isClosing = false;
    if (this.isGone || !isLoaded) return;
    if (findItem(services, item)) {
      this.refresh();
      return;
    }
    const name = isTodo ? '待办' : '日程';
    const text = findSeries(services, item) ? `这一天的${name}已被改动` : `${thisItemText(name)}已被删除`;
    // This toast takes the place of 已删除, so that a user who has deleted the item elsewhere in this window is not told
    // twice.
    if (!this.hasMoved && !this.hasOwnTodo) services.get(toastCenterKey).showOverlayToast(text);
    onClose();
  }
}
