import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { lastingIds } from '../../base/csv/lasting_id.ts';
import { shortened } from '../../base/text/shortened.ts';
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
import { withDaysLikeSeries } from './days_like_series.ts';
import { type FilePart, fileNoteOf, fileParts, markOfNote } from './file_note.ts';
import { type ImportedEvent, type ImportMemory, importMemoryKey } from './import_memory.ts';
import { fileNameOf, KnownEvents } from './known_events.ts';
import { previewServices, unknownCalendars } from './preview_services.ts';

/** The reminders that the events bring along, or those that every new event of the user's has. */
export type ImportReminderMode = 'source' | 'cvDefault';

export interface ImportOptions {
  /** The calendar that is chosen at first. */
  readonly categoryId?: string | undefined;
  /**
   * Whether the events come from a file, which may come again. The user then chooses between their reminders and the
   * usual ones, and can take the import back.
   */
  readonly isFile?: boolean | undefined;
  /** What the file calls its calendar. */
  readonly calendarName?: string | undefined;
  /** How many repeat rules came as single days. */
  readonly singleDayRules?: number | undefined;
  readonly onShown?: (() => void) | undefined;
  /** Called with the events that are stored by then. */
  readonly onImported?: ((events: readonly CalendarEvent[]) => void) | undefined;
}

const unexplained: readonly SqlErrorKind[] = ['constraint', 'other'];

/** What the user is told of events that may be missed, by what has become of these. */
const noticeTexts = {
  changed: (count: number) => `其中 ${count} 个是更新：文件里有变化，会改好已有的日程`,
  known: (count: number) => `${count} 个日程在所选日历中已有，不再导入`,
  moved: (count: number) => `${count} 个日程已移到其他日历，不再导入`,
  deleted: (count: number) => `${count} 个日程在这里已删除，不再导入`,
};
type Notice = keyof typeof noticeTexts;

/** Events before they are stored. What is done with them in the preview is what will be imported. */
export class EventImportSheetState {
  readonly revision = new RevisionCounter();
  /** The services of the calendar that shows the events. */
  readonly preview: Services;
  /** The first day on which there is something when the sheet opens. */
  readonly firstDay: DateTime | undefined;
  categoryId: string;
  reminderMode: ImportReminderMode;
  isImporting = false;
  private readonly store: ImportedEvents;
  private readonly memory: Notes;
  private shown: readonly CalendarEvent[] = [];
  /** Stored events that get what the file says now, by the ids of the events that say it. */
  private readonly changed = new Map<
    string,
    { readonly stored: CalendarEvent; readonly parts: readonly FilePart[] }
  >();
  /** What the user and the file have each changed in their own way. */
  private disputed: readonly Disputed[] = [];
  private takesFile = false;
  private readonly counts = new Map<Notice, number>();
  private bringsDeleted = false;
  private readonly source: readonly CalendarEvent[];

  constructor(
    private readonly services: Services,
    events: readonly CalendarEvent[],
    readonly options: ImportOptions = {},
  ) {
    const stored = options.isFile ? services.get(eventManagerKey).events : [];
    const source = withDaysLikeSeries(events, stored, services.get(recurrenceExpanderKey));
    this.source = source;
    this.memory = options.isFile ? services.get(importMemoryKey) : noMemory;
    this.categoryId = this.firstCalendar();
    // Tables and shared lists have no reminders, and a whole calendar would arrive silent.
    this.reminderMode =
      options.isFile && !source.some(({ reminders }) => reminders?.length) ? 'cvDefault' : 'source';
    this.store = new ImportedEvents(unknownCalendars, services.get(deviceKey).clock);
    // Runs before the calendar reads the events anew.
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

  /** What the user is told of events that may be missed. */
  get notices(): readonly string[] {
    const { singleDayRules = 0 } = this.options;
    const found = (Object.keys(noticeTexts) as readonly Notice[]).flatMap(notice => {
      const count = this.counts.get(notice);
      return count ? noticeTexts[notice](count) : [];
    });
    return [
      ...found,
      ...disputeTexts(this.disputed),
      ...(singleDayRules > 0
        ? [`${singleDayRules} 个循环日程的规则无法保存，改为逐次导入今后两年的日程`]
        : []),
    ];
  }

  /** Whether something stays away that the user may want back. */
  get hasDeleted(): boolean {
    return this.counts.has('deleted');
  }

  /** Whether the user may want what the file says in place of own changes. */
  get hasDisputed(): boolean {
    return this.disputed.length > 0;
  }

  /** Whether the user has changed something that would have to be done again. */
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

  takeFromFile(): void {
    this.takesFile = true;
    this.store.changes.report();
  }

  /** Moves the events into another calendar. One that was given its calendar by hand stays there. */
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

  /** Stores the events. False when nothing was stored, and the user knows why. */
  async importEvents(): Promise<boolean> {
    if (this.isImporting) return false;
    // Something may have come from the cloud meanwhile, or from a press before this one.
    this.store.changes.report();
    const events = this.eventsForImport;
    if (events.length === 0) return false;
    this.setImporting(true);
    const toasts = this.services.get(toastCenterKey);
    const notes = this.notesOf(events);
    const marked = this.withMarks(events);
    const added = marked.filter(({ id }) => !this.changed.has(id));
    const manager = this.services.get(eventManagerKey);
    let stored: readonly EventChange[];
    try {
      const changes = new Map(
        marked.flatMap(event => {
          const { stored, parts = [] } = this.changed.get(event.id) ?? {};
          if (!stored) return [];
          return [[stored.id, (known: CalendarEvent) => withFileContent(known, event, parts)]];
        }),
      );
      stored = await this.services
        .get(loadingOverlayKey)
        .showWhile(`正在导入 ${events.length} 条日程...`, async () =>
          manager.addEventList(
            this.options.isFile ? await withLastingIds(added, id => manager.getEvent(id) !== null) : added,
            { changes },
          ),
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

  /**
   * The calendar that is chosen at first: the one that was asked for, that has the file already, or is called as the
   * file calls its own.
   */
  private firstCalendar(): string {
    const calendars = this.services.get(calendarAccountManagerKey);
    const { categoryId = '', calendarName } = this.options;
    const named = calendars.allCalendarCategories.find(
      ({ name, isWritable }) => name === calendarName && isWritable,
    );
    const wanted = [
      categoryId.trim(),
      ...(categoryId.trim() === '' ? this.calendarsOfFile() : []),
      named?.id ?? '',
      defaultCategoryId,
    ];
    const found = wanted.find(id => calendars.findCalendarCategory(id));
    return found ?? calendars.allCalendarCategories[0]?.id ?? defaultCategoryId;
  }

  /**
   * The calendars with events of this file, the one with most of them first: as this device remembers, or as the events
   * say that other devices have brought.
   */
  private calendarsOfFile(): readonly string[] {
    const names = new Set(this.source.map(fileNameOf));
    const remembered = this.memory.calendarsOf([...names]);
    if (remembered.length > 0 || !this.options.isFile) return remembered;
    const counts = new Map<string, number>();
    for (const event of this.services.get(eventManagerKey).events) {
      const { fileMark, categoryId } = event;
      if (fileMark !== '' && names.has(fileNameOf(event)))
        counts.set(categoryId, (counts.get(categoryId) ?? 0) + 1);
    }
    return [...counts].sort(([, a], [, b]) => b - a).map(([id]) => id);
  }

  /** Shows the first day with events. After another choice there may be none left where the calendar stands. */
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
    const findings = inFile.map(event => {
      const finding = known.find(event);
      const { state, parts = [], disputed = [] } = finding;
      return this.takesFile && disputed.length > 0
        ? { event, ...finding, state: 'changed' as const, parts: [...parts, ...disputed], disputed: [] }
        : { event, ...finding, state };
    });
    this.disputed = findings.flatMap(({ stored, disputed = [] }) =>
      stored && disputed.length > 0 ? { title: stored.title, parts: disputed } : [],
    );
    // Whoever opens a file of which nothing is left here wants it back.
    const bringsDeleted = this.bringsDeleted || findings.every(({ state }) => state === 'deleted');
    this.counts.clear();
    this.changed.clear();
    this.shown = findings.flatMap(({ event, state, stored, parts = [] }) => {
      if (state === 'new' || (state === 'deleted' && bringsDeleted)) return event;
      if (state === 'kept') return [];
      const notice = state === 'known' && stored?.categoryId !== event.categoryId && stored ? 'moved' : state;
      this.counts.set(notice, (this.counts.get(notice) ?? 0) + 1);
      if (state !== 'changed' || !stored) return [];
      this.changed.set(event.id, { stored, parts });
      return event;
    });
    this.revision.increment();
  }

  /** What to remember of the events: as the file has them, whatever was done with them in the preview. */
  private notesOf(events: readonly CalendarEvent[]): readonly ImportedEvent[] {
    const { categoryId } = this;
    const imported = new Set(events.map(({ id }) => id));
    return this.source
      .filter(({ id }) => imported.has(id))
      .map(event => ({ categoryId, name: fileNameOf(event), note: fileNoteOf(event) }));
  }

  /** The events with marks, by which a later file knows them on all devices of the user. */
  private withMarks(events: readonly CalendarEvent[]): readonly CalendarEvent[] {
    if (!this.options.isFile) return events;
    const marks = new Map(this.source.map(event => [event.id, markOfNote(fileNoteOf(event))]));
    return events.map(event => event.copyWith({ fileMark: marks.get(event.id) ?? '' }));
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

/** Remembers nothing, for events that come from no file. */
const noMemory: Notes = { find: () => undefined, calendarsOf: () => [], note: async () => [] };

/**
 * Gives the events ids that are the same on all computers of the user: these may read a file before they have heard of
 * each other.
 */
async function withLastingIds(
  events: readonly CalendarEvent[],
  isTaken: (id: string) => boolean,
): Promise<readonly CalendarEvent[]> {
  const ids = await lastingIds(events.map(event => `event ${event.categoryId} ${fileNameOf(event)}`));
  return events.map((event, at) => (isTaken(ids[at] ?? '') ? event : event.copyWith({ id: ids[at] })));
}

/** The next day of a series that has begun before today: there it is looked at. */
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

/**
 * The stored event with those parts that are new in the file. The calendar, colour and reminders that the user has
 * given it stay, and so do the days that were deleted.
 */
function withFileContent(
  known: CalendarEvent,
  event: CalendarEvent,
  parts: readonly FilePart[],
): CalendarEvent {
  const { title, description, location, start, end, allDay, recurrence, fileMark } = event;
  const { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = event;
  const zones = { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition };
  const fields = {
    ...{ title: { title }, description: { description }, location: { location }, recurrence: { recurrence } },
    times: { start, end, allDay, ...zones },
  };
  const changed = known.copyWith({ fileMark, ...Object.assign({}, ...parts.map(part => fields[part])) });
  const days = [...(event.exDates ?? []), ...(known.exDates ?? [])];
  const series = changed.copyWith({ exDates: null });
  return changed.recurrence && days.length > 0
    ? series.copyWith({ exDates: exDatesWith(series, ...days) })
    : series;
}

interface Disputed {
  readonly title: string;
  readonly parts: readonly FilePart[];
}

const partNames: Readonly<Record<FilePart, string>> = {
  ...{ title: '标题', description: '描述', location: '地点', times: '时间', recurrence: '重复' },
};
const mostNamed = 3;

function disputeTexts(disputed: readonly Disputed[]): readonly string[] {
  if (disputed.length === 0) return [];
  const named = disputed.slice(0, mostNamed).map(({ title, parts }) => {
    const names = fileParts.filter(part => parts.includes(part)).map(part => partNames[part]);
    return `「${shortened(title, 20)}」的${names.join('、')}`;
  });
  const rest = disputed.length > mostNamed ? `等 ${disputed.length} 个日程` : '';
  return [`${named.join('、')}${rest}在文件里和这里都改过，保留你改的`];
}

class ImportedEvents extends DetachedEvents {
  /** Whether the user has changed something by hand. */
  isChanged = false;

  override change<T>(work: (edit: EventEdit) => T | Promise<T>): Promise<T> {
    this.isChanged = true;
    return super.change(work);
  }
}
