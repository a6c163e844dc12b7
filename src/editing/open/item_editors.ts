import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { isReadOnlyCategory } from '../../events/operations/calendar_rights.ts';
import type { ItemEditor, NewItemInput } from '../../events/operations/item_editor.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { holidayCategoryId } from '../../events/range/builtin_day_key.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

type EditedItem = Parameters<ItemEditor['editViewEntry']>[0];

/** What a form is opened for. */
export type EditorInput =
  | { readonly kind: 'new'; readonly input: NewItemInput }
  | { readonly kind: 'commonReminder'; readonly input: NewItemInput }
  | { readonly kind: 'event' | 'todo' | 'holiday'; readonly id: string }
  | { readonly kind: SpecialDayKind; readonly id: string };

/** Finds the form that fits an item, and refuses what cannot be edited. */
export class ItemEditors implements ItemEditor {
  /** Shows a form until it is closed. The home page replaces this function. True when something was saved. */
  showForm: (editor: EditorInput, anchor?: Anchor) => Promise<boolean> = async () => false;

  constructor(private readonly services: Services) {}

  showEventEditor({ anchor, start, ...input }: Parameters<ItemEditor['showEventEditor']>[0] = {}) {
    const { now } = this.services.get(deviceKey).clock;
    const time = start && createStartFor(start, now);
    return this.showForm({ kind: 'new', input: { ...input, start: time } }, anchor);
  }

  createFromCommonReminder(input: NewItemInput) {
    return this.showForm({ kind: 'commonReminder', input });
  }

  async editViewEntry(item: EditedItem, anchor?: Anchor): Promise<boolean> {
    const reason = this.reasonAgainst(item);
    if (reason === null) {
      const edit = this.services.get(agendaItemsKey).otherItem(item.id)?.edit;
      return edit ? edit(anchor) : this.showForm({ kind: this.formKindOf(item), id: item.id }, anchor);
    }
    this.services.get(toastCenterKey).showOverlayToast(reason);
    return false;
  }

  canEdit(item: EditedItem): boolean {
    return this.reasonAgainst(item) === null;
  }

  private reasonAgainst({ id, kind, categoryId }: EditedItem): string | null {
    if (kind === 'todo') return this.services.get(todoManagerKey).getTodo(id) ? null : '这条待办已被删除';
    if (categoryId === 'default_category_solar_term') return '节气不支持编辑';
    const other = this.services.get(agendaItemsKey).otherItem(id);
    if (other && !other.item) return other.goneText;
    if (categoryId === holidayCategoryId) return null;
    if (other) return other.edit ? null : '暂时不能在这里编辑';
    const events = this.services.get(eventManagerKey);
    const event = events.getEvent(id);
    if (!event) return '这个日程已被删除';
    // Once moved, it is another event in the other account, which this form would not find.
    const isMoving = this.services.get(calendarMoveLockKey).isEventMoving(events.seriesIdOf(id));
    if (isMoving) return '该日程正在移动，请等待完成';
    if (isReadOnlyCategory(this.services.get(calendarAccountManagerKey), event.categoryId)) {
      return '只读日历不支持编辑';
    }
    return null;
  }

  private formKindOf({ id, kind, categoryId }: EditedItem): 'event' | 'todo' | 'holiday' | SpecialDayKind {
    if (categoryId === holidayCategoryId) return 'holiday';
    const type = kind === 'event' && this.services.get(eventManagerKey).getEvent(id)?.specialData?.type;
    return type && type !== 'none' ? type : kind;
  }
}

/**
 * Where a new item begins on a day. Without a time it gets the next full hour. Late in the evening that is the
 * beginning of the day itself.
 */
function createStartFor(date: DateTime, now: DateTime): DateTime {
  return date.equals(date.date) ? date.with({ hour: (now.hour + 1) % 24 }) : date;
}
