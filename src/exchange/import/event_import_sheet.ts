import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { withUsualReminders } from '../../form_parts/reminders/default_reminders.ts';
import { SqlError, type SqlErrorKind } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { KnownEvents } from './known_events.ts';
import { previewServices, unknownCalendars } from './preview_services.ts';

/** The reminders that the events bring along, or those that every new event of the user's has. */
export type ImportReminderMode = 'source' | 'cvDefault';

export interface ImportOptions {
  /** The calendar that is chosen at first. */
  readonly categoryId?: string | undefined;
  /** Offers the choice between the reminders of the events and the usual ones. */
  readonly choosesReminders?: boolean | undefined;
  /** How many repeat rules came as single days. */
  readonly singleDayRules?: number | undefined;
  readonly onShown?: (() => void) | undefined;
  /** With what is stored by then. */
  readonly onImported?: ((events: readonly CalendarEvent[]) => void) | undefined;
}

const unexplained: readonly SqlErrorKind[] = ['constraint', 'other'];

/** Events before they are stored. What is done with them in the preview is what will be imported. */
export class EventImportSheetState {
  readonly revision = new RevisionCounter();
  /** For the calendar that shows them. */
  readonly preview: Services;
  /** On which there is something at first. */
  readonly firstDay: DateTime | undefined;
  categoryId: string;
  reminderMode: ImportReminderMode = 'source';
  isImporting = false;
  private readonly store: ImportedEvents;
  private shown: readonly CalendarEvent[] = [];

  constructor(
    private readonly services: Services,
    events: readonly CalendarEvent[],
    readonly options: ImportOptions = {},
  ) {
    const calendars = services.get(calendarAccountManagerKey);
    const wanted = calendars.findCalendarCategory(options.categoryId?.trim() || defaultCategoryId);
    this.categoryId = wanted?.id ?? calendars.allCalendarCategories[0]?.id ?? defaultCategoryId;
    this.store = new ImportedEvents(unknownCalendars, services.get(deviceKey).clock);
    // Before the calendar reads them anew.
    this.store.changes.beforePages(() => this.findNewEvents());
    this.preview = previewServices(services, this.store, this);
    const { categoryId } = this;
    this.store.replaceAll(
      events.map(event => (event.categoryId === categoryId ? event : event.copyWith({ categoryId }))),
    );
    const days = this.events.flatMap(event => event.deviceStart()?.epochDay ?? []);
    const first = days.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
    this.firstDay = days.length > 0 ? DateTime.ofEpochDay(first) : undefined;
  }

  /** What is shown, and will be imported: all but those that their calendar has already. */
  get events(): readonly CalendarEvent[] {
    return this.shown;
  }

  private get knownCount(): number {
    return this.store.events.length - this.events.length;
  }

  /** What the user may miss. */
  get notices(): readonly string[] {
    const { knownCount } = this;
    const { singleDayRules = 0 } = this.options;
    return [
      ...(knownCount > 0 ? [`${knownCount} 个日程在所选日历中已有，不再导入`] : []),
      ...(singleDayRules > 0
        ? [`${singleDayRules} 个循环日程的规则无法保存，改为逐次导入今后两年的日程`]
        : []),
    ];
  }

  /** Something would have to be done again. */
  get isChanged(): boolean {
    return this.store.isChanged;
  }

  chooseReminders(mode: ImportReminderMode): void {
    this.reminderMode = mode;
    this.revision.increment();
  }

  /** An event that was given another calendar by hand stays there. */
  retagEvents(categoryId: string): void {
    const former = this.categoryId;
    if (categoryId === former) return;
    this.categoryId = categoryId;
    this.store.replaceAll(
      this.store.events.map(event => (event.categoryId === former ? event.copyWith({ categoryId }) : event)),
    );
  }

  get eventsForImport(): readonly CalendarEvent[] {
    if (this.reminderMode === 'source') return this.events;
    return this.events.map(event => withUsualReminders(this.services, event.copyWith({ reminders: null })));
  }

  /** False when nothing was stored, which the user has been told. */
  async importEvents(): Promise<boolean> {
    if (this.isImporting) return false;
    // Something may have come from the cloud meanwhile, or from a press before this one.
    this.store.changes.report();
    const events = this.eventsForImport;
    if (events.length === 0) return false;
    this.setImporting(true);
    const toasts = this.services.get(toastCenterKey);
    try {
      await this.services
        .get(loadingOverlayKey)
        .showWhile(`正在导入 ${events.length} 条日程...`, () =>
          this.services.get(eventManagerKey).addEventList(events),
        );
    } catch (error) {
      console.error('导入日程失败:', error);
      if (error instanceof RefusedChangeError) toasts.showErrorToast(error.message);
      // Of a full disk and the like the user has been told.
      else if (!(error instanceof SqlError) || unexplained.includes(error.kind)) {
        toasts.showErrorToast('导入失败，请稍后重试。');
      }
      return false;
    } finally {
      this.setImporting(false);
    }
    toasts.showSuccessToast(`已成功导入 ${events.length} 条日程`);
    tellWhereHidden(this.services, { categoryId: this.categoryId });
    this.options.onImported?.(events);
    return true;
  }

  private findNewEvents(): void {
    const { events } = this.services.get(eventManagerKey);
    const known = new KnownEvents(events, this.services.get(recurrenceExpanderKey));
    this.shown = this.store.events.filter(event => !known.has(event));
    this.revision.increment();
  }

  private setImporting(isImporting: boolean): void {
    this.isImporting = isImporting;
    this.revision.increment();
  }
}

class ImportedEvents extends DetachedEvents {
  /** By hand. */
  isChanged = false;

  override change<T>(work: (edit: EventEdit) => T | Promise<T>): Promise<T> {
    this.isChanged = true;
    return super.change(work);
  }
}
