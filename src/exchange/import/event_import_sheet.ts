import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import {
  type RecurrenceExpander,
  recurrenceExpanderKey,
} from '../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { withUsualReminders } from '../../events/operations/default_reminders.ts';
import { hiddenCalendar } from '../../events/operations/tell_where_hidden.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import type { EventChange, EventEdit } from '../../events/store/event_edit.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { SqlError, type SqlErrorKind } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type ImportedEvent, type ImportMemory, importMemoryKey } from './import_memory.ts';
import { fileNameOf, fileNoteOf, KnownEvents } from './known_events.ts';
import { previewServices, unknownCalendars } from './preview_services.ts';

/** The reminders that the events bring along, or those that every new event of the user's has. */
export type ImportReminderMode = 'source' | 'cvDefault';

export interface ImportOptions {
  /** The calendar that is chosen at first. */
  readonly categoryId?: string | undefined;
  /**
   * They come from a file, which may come again. The user chooses between the reminders of the events and the usual ones,
   * and can take the import back.
   */
  readonly isFile?: boolean | undefined;
  /** What the file calls its calendar. */
  readonly calendarName?: string | undefined;
  /** How many repeat rules came as single days. */
  readonly singleDayRules?: number | undefined;
  readonly onShown?: (() => void) | undefined;
  /** With what is stored by then. */
  readonly onImported?: ((events: readonly CalendarEvent[]) => void) | undefined;
}

const unexplained: readonly SqlErrorKind[] = ['constraint', 'other'];

/** What the user may miss, by what has become of it. */
const noticeTexts = {
  changed: (count: number) => `其中 ${count} 个是更新：文件里有变化，会改好已有的日程`,
  known: (count: number) => `${count} 个日程在所选日历中已有，不再导入`,
  moved: (count: number) => `${count} 个日程已移到其他日历，不再导入`,
  kept: (count: number) => `${count} 个日程在文件里有变化，但你在这里改过，保持不变`,
  deleted: (count: number) => `${count} 个日程在这里已删除，不再导入`,
};
type Notice = keyof typeof noticeTexts;

/** Events before they are stored. What is done with them in the preview is what will be imported. */
export class EventImportSheetState {
  readonly revision = new RevisionCounter();
  /** For the calendar that shows them. */
  readonly preview: Services;
  /** On which there is something at first. */
  readonly firstDay: DateTime | undefined;
  categoryId: string;
  reminderMode: ImportReminderMode;
  isImporting = false;
  private readonly store: ImportedEvents;
  private readonly memory: Notes;
  private shown: readonly CalendarEvent[] = [];
  /** The events that are there already and get what the file says now, by the ids of those that say it. */
  private readonly changed = new Map<string, CalendarEvent>();
  private readonly counts = new Map<Notice, number>();
  private bringsDeleted = false;

  constructor(
    private readonly services: Services,
    private readonly source: readonly CalendarEvent[],
    readonly options: ImportOptions = {},
  ) {
    this.memory = options.isFile ? services.get(importMemoryKey) : noMemory;
    this.categoryId = this.firstCalendar();
    // Tables and shared lists have none, and a whole calendar would arrive silent.
    this.reminderMode =
      options.isFile && !source.some(({ reminders }) => reminders?.length) ? 'cvDefault' : 'source';
    this.store = new ImportedEvents(unknownCalendars, services.get(deviceKey).clock);
    // Before the calendar reads them anew.
    this.store.changes.beforePages(() => this.findNewEvents());
    this.preview = previewServices(services, this.store, this);
    const { categoryId } = this;
    this.store.replaceAll(
      source.map(event => (event.categoryId === categoryId ? event : event.copyWith({ categoryId }))),
    );
    this.firstDay = this.findFirstDay();
  }

  /** What is shown, and will be imported: all but those that their calendar has already. */
  get events(): readonly CalendarEvent[] {
    return this.shown;
  }

  /** What the user may miss. */
  get notices(): readonly string[] {
    const { singleDayRules = 0 } = this.options;
    const found = (Object.keys(noticeTexts) as readonly Notice[]).flatMap(notice => {
      const count = this.counts.get(notice);
      return count ? noticeTexts[notice](count) : [];
    });
    return [
      ...found,
      ...(singleDayRules > 0
        ? [`${singleDayRules} 个循环日程的规则无法保存，改为逐次导入今后两年的日程`]
        : []),
    ];
  }

  /** Something stays away that the user may want back. */
  get hasDeleted(): boolean {
    return this.counts.has('deleted');
  }

  /** Something would have to be done again. */
  get isChanged(): boolean {
    return this.store.isChanged;
  }

  chooseReminders(mode: ImportReminderMode): void {
    this.reminderMode = mode;
    this.revision.increment();
  }

  bringDeleted(): void {
    this.bringsDeleted = true;
    this.store.changes.report();
    this.showFirstDay();
  }

  /** An event that was given another calendar by hand stays there. */
  retagEvents(categoryId: string): void {
    const former = this.categoryId;
    if (categoryId === former) return;
    this.categoryId = categoryId;
    this.store.replaceAll(
      this.store.events.map(event => (event.categoryId === former ? event.copyWith({ categoryId }) : event)),
    );
    this.showFirstDay();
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
    const added = events.filter(({ id }) => !this.changed.has(id));
    const notes = this.notesOf(events);
    let stored: readonly EventChange[];
    try {
      const changes = new Map(
        events.flatMap(event => {
          const { id } = this.changed.get(event.id) ?? {};
          return id === undefined ? [] : [[id, (known: CalendarEvent) => withFileContent(known, event)]];
        }),
      );
      stored = await this.services
        .get(loadingOverlayKey)
        .showWhile(`正在导入 ${events.length} 条日程...`, () =>
          this.services.get(eventManagerKey).addEventList(added, { changes }),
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
    const formerNotes = await this.memory.note(notes);
    this.tellOutcome(added.length, events.length - added.length, () => this.takeBack(stored, formerNotes));
    this.options.onImported?.(events);
    return true;
  }

  /** The one that was asked for, that has the file already, or is called as the file calls its own. */
  private firstCalendar(): string {
    const calendars = this.services.get(calendarAccountManagerKey);
    const { categoryId = '', calendarName } = this.options;
    const named = calendars.allCalendarCategories.find(
      ({ name, isWritable }) => name === calendarName && isWritable,
    );
    const wanted = [
      categoryId.trim(),
      ...(categoryId.trim() === '' ? this.memory.calendarsOf(this.source.map(fileNameOf)) : []),
      named?.id ?? '',
      defaultCategoryId,
    ];
    const found = wanted.find(id => calendars.findCalendarCategory(id));
    return found ?? calendars.allCalendarCategories[0]?.id ?? defaultCategoryId;
  }

  /** After another choice there may be nothing left where the calendar stands. */
  private showFirstDay(): void {
    const day = this.findFirstDay();
    if (day) this.preview.get(calendarPagesKey).top?.showDate(day);
  }

  private findFirstDay(): DateTime | undefined {
    const { today } = this.services.get(deviceKey).clock;
    const expander = this.services.get(recurrenceExpanderKey);
    const days = this.events.flatMap(event => {
      const start = event.deviceStart();
      return start ? (nextDayOf(event, today, expander) ?? start).epochDay : [];
    });
    const first = days.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
    return days.length > 0 ? DateTime.ofEpochDay(first) : undefined;
  }

  private findNewEvents(): void {
    const { events } = this.services.get(eventManagerKey);
    const inFile = this.store.events;
    const known = new KnownEvents(events, inFile, this.memory, this.services.get(recurrenceExpanderKey));
    const findings = inFile.map(event => ({ event, ...known.find(event) }));
    // Whoever opens a file of which nothing is left here wants it back.
    const bringsDeleted = this.bringsDeleted || findings.every(({ state }) => state === 'deleted');
    this.counts.clear();
    this.changed.clear();
    this.shown = findings.flatMap(({ event, state, stored }) => {
      if (state === 'new' || (state === 'deleted' && bringsDeleted)) return event;
      const notice = state === 'known' && stored?.categoryId !== event.categoryId && stored ? 'moved' : state;
      this.counts.set(notice, (this.counts.get(notice) ?? 0) + 1);
      if (state !== 'changed' || !stored) return [];
      this.changed.set(event.id, stored);
      return event;
    });
    this.revision.increment();
  }

  /** As the file has them, whatever was done with them in the preview. */
  private notesOf(events: readonly CalendarEvent[]): readonly ImportedEvent[] {
    const { categoryId } = this;
    const imported = new Set(events.map(({ id }) => id));
    return this.source
      .filter(({ id }) => imported.has(id))
      .map(event => ({ categoryId, name: fileNameOf(event), note: fileNoteOf(event) }));
  }

  private tellOutcome(added: number, changed: number, undo: () => void): void {
    const { services, categoryId } = this;
    const outcome =
      added === 0
        ? `已更新 ${changed} 条日程`
        : `已成功导入 ${added} 条日程${changed > 0 ? `，更新 ${changed} 条` : ''}`;
    const hidden = hiddenCalendar(services, categoryId);
    services
      .get(toastCenterKey)
      .showToast(hidden ? `${outcome}。「${hidden.name}」这个日历现在没有显示` : outcome, {
        type: 'success',
        ...(this.options.isFile && { action: { label: '撤销', run: undo } }),
      });
  }

  private async takeBack(stored: readonly EventChange[], notes: readonly ImportedEvent[]): Promise<void> {
    const { services } = this;
    const run = () => services.get(eventManagerKey).takeBack(stored);
    if (await storedOrTold(services, run, '撤销未完成，请重试')) await this.memory.note(notes);
  }

  private setImporting(isImporting: boolean): void {
    this.isImporting = isImporting;
    this.revision.increment();
  }
}

type Notes = Pick<ImportMemory, 'find' | 'calendarsOf' | 'note'>;

/** For what comes from no file. */
const noMemory: Notes = { find: () => undefined, calendarsOf: () => [], note: async () => [] };

/** What began long ago is looked at where it comes next. */
function nextDayOf(
  event: CalendarEvent,
  today: DateTime,
  expander: RecurrenceExpander,
): DateTime | undefined {
  if (!event.recurrence || !event.start?.isBefore(today)) return undefined;
  // Most return within a year, 29 February after eight at the latest.
  const within = (years: number) => daysOfSeries(expander, event, today, today.addDays(366 * years))[0];
  return within(1) ?? within(8);
}

/** The calendar, colour and reminders that the user has given it stay, and so do the days that were deleted. */
function withFileContent(known: CalendarEvent, event: CalendarEvent): CalendarEvent {
  const { title, description, location, start, end, allDay, recurrence } = event;
  const { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = event;
  return known.copyWith({
    ...{ title, description, location, start, end, allDay, recurrence },
    ...{ startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition },
    exDates: recurrence ? exDatesWith(event, ...(known.exDates ?? [])) : null,
  });
}

class ImportedEvents extends DetachedEvents {
  /** By hand. */
  isChanged = false;

  override change<T>(work: (edit: EventEdit) => T | Promise<T>): Promise<T> {
    this.isChanged = true;
    return super.change(work);
  }
}
