import { areLoaded } from '../../../app_state/data_store.ts';
import type { Services } from '../../../app_state/services.ts';
import { recurrenceExpanderKey } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { isReadOnlyCategory } from '../../../events/operations/calendar_rights.ts';
import { itemEditorKey } from '../../../events/operations/item_editor.ts';
import { canShareItem, itemSharerKey } from '../../../events/operations/item_sharer.ts';
import { seriesNeedsOf } from '../../../events/operations/series_needs.ts';
import { occurrenceItem, occurrencesOf } from '../../../events/range/occurrences.ts';
import { deleteFromEventSeries } from '../../../events/series/edit_event_series.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import { specialDayKindLabel } from '../../form/special_day_kind.ts';
import { findSpecialDay, seriesOfSpecialDay, specialDayChanges } from '../find_special_days.ts';
import type { SpecialDayDetail } from '../texts/special_day_texts.ts';

export interface SpecialDayInput {
  readonly services: Services;
  readonly id: string;
  /** Called when there is nothing left to show. */
  readonly onClose: () => void;
}

/** What the question before deleting says after the name. */
const deletedThings = { birthday: '的生日记录', anniversary: '的纪念日记录', countdown: '', none: '' };

/** State of a special day to read. It follows what is stored, and closes with a word when that is gone. */
export class SpecialDayState extends ViewState<SpecialDayInput> {
  detail: SpecialDayDetail | null = null;
  /** Whether there has never been anything with this id. */
  isMissing = false;
  private isClosing = false;

  get item(): CalendarEvent | null {
    return this.detail?.item ?? null;
  }

  get canShare(): boolean {
    return this.item !== null && canShareItem(this.props.services, this.item);
  }

  get canChange(): boolean {
    const calendars = this.props.services.get(calendarAccountManagerKey);
    return this.item !== null && !isReadOnlyCategory(calendars, this.item.categoryId);
  }

  override start(): void {
    this.listen(specialDayChanges(this.props.services), () => this.refresh());
    this.refresh();
  }

  /** Shares the day that comes next, not the one on which it all began. */
  share(): void {
    if (!this.detail) return;
    const { services } = this.props;
    const { item, nextDate } = this.detail;
    const days = { first: nextDate.epochDay, last: nextDate.epochDay };
    const next = occurrencesOf(item, days, services.get(recurrenceExpanderKey)).find(({ start }) =>
      start?.isSameDay(nextDate),
    );
    services.find(itemSharerKey)?.shareItem(next ? occurrenceItem(item, next) : item);
  }

  async toggleStar(): Promise<void> {
    const { item } = this;
    if (!item) return;
    const { services } = this.props;
    await storedOrTold(services, () =>
      services.get(eventManagerKey).change(edit => {
        for (const { id } of seriesOfSpecialDay(services, item)) {
          edit.saveEvent(id, stored => stored.copyWith({ star: !item.star }));
        }
      }),
    );
  }

  async edit(anchor: Anchor): Promise<void> {
    const { item } = this;
    if (!item) return;
    const { id, categoryId } = item;
    await this.props.services.get(itemEditorKey).editViewEntry({ id, categoryId, kind: 'event' }, anchor);
  }

  /** Deletes all of the special day, whichever of its days is shown. */
  async remove(): Promise<void> {
    const { item, isClosing } = this;
    const { services, onClose } = this.props;
    if (!item?.start || isClosing) return;
    const { start: date, title, specialData } = item;
    const kind = specialData?.type ?? 'none';
    this.isClosing = true;
    let isDeleted: boolean | null = false;
    try {
      const message = `确定删除「${title}」${deletedThings[kind]}？`;
      if (
        await services.get(presenterKey).showDeleteConfirmDialog(message, `删除${specialDayKindLabel(kind)}`)
      ) {
        isDeleted = await storedOrTold(services, () =>
          services.get(eventManagerKey).change(edit =>
            seriesOfSpecialDay(services, item)
              .map(({ id: seriesId }) =>
                deleteFromEventSeries(edit, seriesNeedsOf(services), { seriesId, date, scope: 'all' }),
              )
              .some(Boolean),
          ),
        );
      }
    } finally {
      this.isClosing = false;
    }
    if (isDeleted) {
      services.get(toastCenterKey).showOverlayToast('已删除');
      if (!this.isGone) onClose();
    } else {
      // The special day may have gone while the question was open.
      this.refresh();
    }
  }

  private refresh(): void {
    const detail = findSpecialDay(this.props.services, this.props.id);
    // Until it is certain that the special day is gone, what was shown last stays in sight.
    if (!detail) void this.closeIfGone();
    else {
      this.update(() => {
        this.detail = detail;
        this.isMissing = false;
      });
    }
  }

  private async closeIfGone(): Promise<void> {
    if (this.isClosing) return;
    const { services, id, onClose } = this.props;
    const events = services.get(eventManagerKey);
    this.isClosing = true;
    // Shortly after the start the special day may only not have been read yet.
    const isLoaded = await areLoaded(events);
    this.isClosing = false;
    if (this.isGone || !isLoaded) return;
    if (findSpecialDay(services, id)) {
      this.refresh();
    } else if (this.detail) {
      const label = specialDayKindLabel(this.detail.item.specialData?.type ?? 'none');
      const isStored = events.getEvent(events.seriesIdOf(id)) !== null;
      services.get(toastCenterKey).showOverlayToast(`这个${label}${isStored ? '不再重复' : '已被删除'}`);
      onClose();
    } else {
      this.update(() => {
        this.isMissing = true;
      });
    }
  }
}
