import type { JsonObject } from '../../base/text/json_object.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { type Graph, GraphError, isGone } from './graph.ts';
import { eventFields, isSeries, seriesQuery } from './graph_event.ts';
import { ruleFromGraph } from './repeat_pattern.ts';

/** Stored events by the ids that Outlook has for them. */
export type EventsByOutlookId = ReadonlyMap<string, CalendarEvent>;

export interface OutlookChanges {
  /** What is new there or may have changed: events and series, and after them the days that were changed alone. */
  readonly found: ReadonlyMap<string, JsonObject>;
  readonly gone: ReadonlySet<string>;
  /** The place where the next changes begin. */
  readonly cursor: string;
}

/** The months that Outlook is asked about. */
export interface SyncWindow {
  readonly start: DateTime;
  /** The first moment that is not asked about. */
  readonly end: DateTime;
}

interface View {
  readonly items: readonly JsonObject[];
  readonly cursor: string;
}

/** The twelve months before this one, this one and the twelve after it. */
export function outlookSyncWindow(instant: number): SyncWindow {
  const { year, month } = DateTime.fromInstant(instant);
  return { start: DateTime.utc(year, month - 12), end: DateTime.utc(year, month + 13) };
}

export function outlookSyncWindowKey({ start, end }: SyncWindow): string {
  return [start.year, start.month, end.year, end.month].join('-');
}

/**
 * Fetches what has changed since these events were stored. Fails when something could not be read: then nothing is
 * known.
 */
export async function fetchOutlookChanges(
  graph: Graph,
  /** The path of the calendar. */
  path: string,
  stored: EventsByOutlookId,
  { cursor, window }: { readonly cursor: string; readonly window: SyncWindow },
): Promise<OutlookChanges> {
  // After a while Outlook forgets where the last changes ended.
  const changes = cursor ? await readView(graph, { path: cursor }).catch(nullIfGone) : null;
  const query = { startDateTime: window.start.toIso(), endDateTime: window.end.toIso() };
  const view = changes ?? (await readView(graph, { path: `${path}/calendarView/delta`, query }));
  const fetch = new ChangeFetch(graph, path, { stored, window, cursor: view.cursor });
  for (const item of view.items) fetch.note(item);
  if (!changes) fetch.askForMissing();
  await fetch.readUnheldSeries();
  await fetch.readEvents();
  await fetch.readDays();
  return fetch;
}

class ChangeFetch implements OutlookChanges {
  readonly found = new Map<string, JsonObject>();
  readonly gone = new Set<string>();
  /** Events of which only an answer of their own tells enough. */
  private readonly asked = new Set<string>();
  private readonly listed = new Set<string>();
  private readonly askedDays = new Set<string>();
  readonly cursor: string;
  private readonly stored: EventsByOutlookId;
  private readonly window: SyncWindow;

  constructor(
    private readonly graph: Graph,
    private readonly path: string,
    {
      stored,
      window,
      cursor,
    }: { readonly stored: EventsByOutlookId; readonly window: SyncWindow; readonly cursor: string },
  ) {
    this.stored = stored;
    this.window = window;
    this.cursor = cursor;
    for (const [id, { recurrence, recurrenceId, etag }] of stored) {
      // Nobody is told that a day of a series was cancelled, nor again of an event that had to wait here.
      if (recurrence || etag === '') (recurrenceId === '' ? this.asked : this.askedDays).add(id);
    }
  }

  note(item: JsonObject): void {
    const id = idOf(item);
    const series = textForm(item.seriesMasterId);
    this.listed.add(id);
    this.found.delete(id);
    // What has left these months counts as removed there, and may still exist.
    if (item['@removed']) {
      if (this.stored.has(id)) this.asked.add(id);
    } else if (series) this.asked.add(series);
    else if (isSeries(item) || !isWhole(item)) this.asked.add(id);
    else this.take(id, item);
  }

  /** Asks for what is stored for these months and was not listed: it may be gone. */
  askForMissing(): void {
    for (const [id, event] of this.stored) {
      if (this.isInWindow(event) && event.recurrenceId === '' && !this.listed.has(id)) this.asked.add(id);
    }
  }

  /**
   * Reads series for which the app has no rule. Only their single days are stored, which have the id of the series as
   * their uid.
   */
  async readUnheldSeries(): Promise<void> {
    const events = [...this.stored.values()];
    const known = new Set(events.flatMap(({ recurrence, icsUid }) => (recurrence ? [icsUid] : [])));
    const days = events.filter(({ recurrenceId, icsUid }) => recurrenceId !== '' && !known.has(icsUid));
    for (const id of new Set(days.map(({ icsUid }) => icsUid))) {
      this.asked.delete(id);
      const series = await this.graph
        .find({ path: eventPath(this.path, id), query: seriesQuery })
        .catch(undefinedIfNoId);
      if (series && isSeries(series)) await this.takeSeries(id, series);
      else if (series !== undefined) this.askForDays(id, () => true);
    }
  }

  async readEvents(): Promise<void> {
    for (const [id, event] of await this.read(this.asked)) {
      if (!event) this.gone.add(id);
      else if (isSeries(event)) await this.takeSeries(id, event);
      else this.take(id, event);
    }
  }

  /** Reads days that were changed alone, and those that may be as usual again. */
  async readDays(): Promise<void> {
    for (const [id, event] of await this.read(this.askedDays)) {
      if (!event || event.type === 'occurrence') this.gone.add(id);
      else this.take(id, event);
    }
  }

  private async takeSeries(id: string, series: JsonObject): Promise<void> {
    if (!ruleFromGraph(series.recurrence)) {
      await this.takeSingleDays(id, series);
      return;
    }
    const exceptionOccurrences = (readList(series.exceptionOccurrences) ?? []).filter(isJsonObject);
    const more = textForm(series['exceptionOccurrences@odata.nextLink']);
    if (more) exceptionOccurrences.push(...(await this.graph.list({ path: more })));
    this.found.set(id, { ...series, exceptionOccurrences });

    const days = new Set(exceptionOccurrences.map(idOf));
    this.askForDays(this.stored.get(id)?.icsUid ?? id, dayId => !days.has(dayId));
    for (const day of exceptionOccurrences) if (!this.isKnown(day)) this.askedDays.add(idOf(day));
  }

  /** Takes the single days of a series for which the app has no rule. */
  private async takeSingleDays(id: string, series: JsonObject): Promise<void> {
    const days = await findInstances(this.graph, this.path, id, this.window);
    this.found.set(id, series);
    for (const day of days) {
      this.askedDays.delete(idOf(day));
      this.take(idOf(day), day);
    }
    const listed = new Set(days.map(idOf));
    this.askForDays(id, (dayId, event) => !listed.has(dayId) && this.isInWindow(event));
  }

  private askForDays(uid: string, isMeant: (id: string, event: CalendarEvent) => boolean): void {
    for (const [id, event] of this.stored) {
      if (event.recurrenceId !== '' && event.icsUid === uid && isMeant(id, event)) this.askedDays.add(id);
    }
  }

  private isInWindow(event: CalendarEvent): boolean {
    const begins = event.deviceStart();
    return begins !== null && !begins.isBefore(this.window.start) && begins.isBefore(this.window.end);
  }

  private take(id: string, event: JsonObject): void {
    if (!this.isKnown(event)) this.found.set(id, event);
  }

  /** Whether the event is stored as it is there. */
  private isKnown(event: JsonObject): boolean {
    const { changeKey } = event;
    return Boolean(changeKey) && this.stored.get(idOf(event))?.etag === changeKey;
  }

  private async read(ids: ReadonlySet<string>): Promise<readonly (readonly [string, JsonObject | null])[]> {
    const query = new URLSearchParams(seriesQuery);
    const asked = [...ids];
    const events = await this.graph.findAll(asked.map(id => `${eventPath(this.path, id)}?${query}`));
    return asked.map((id, at) => [id, events[at] ?? null]);
  }
}

/** The days of a series in these months. */
export function findInstances(
  graph: Graph,
  path: string,
  id: string,
  { start, end }: SyncWindow,
): Promise<readonly JsonObject[]> {
  const query = { startDateTime: start.toIso(), endDateTime: end.toIso(), $select: eventFields };
  return graph.list({ path: `${eventPath(path, id)}/instances`, query });
}

export function calendarPath(id: string): string {
  return `/me/calendars/${encodeURIComponent(id)}`;
}

export function eventPath(calendar: string, id: string): string {
  return `${calendar}/events/${encodeURIComponent(id)}`;
}

async function readView(graph: Graph, request: Parameters<Graph['ask']>[0]): Promise<View> {
  const { items, lastPage } = await graph.readList(request);
  const cursor = textForm(lastPage['@odata.deltaLink']);
  if (!cursor) throw new GraphError(0, 'Outlook 日程列表不完整');
  return { items, cursor };
}

function nullIfGone(error: unknown): null {
  if (!isGone(error)) throw error;
  return null;
}

/**
 * Undefined where Outlook knows no such id: days that are left of a series that was made here have a uid of the app's
 * own.
 */
function undefinedIfNoId(error: unknown): undefined {
  if (!(error instanceof GraphError) || error.status !== 400) throw error;
}

/** Whether this is all of an event: some lists name only what has changed. */
function isWhole({ subject, body, start, end, changeKey }: JsonObject): boolean {
  return [subject, body, start, end, changeKey].every(value => value !== undefined && value !== null);
}

function idOf({ id }: JsonObject): string {
  return textForm(id) ?? '';
}
