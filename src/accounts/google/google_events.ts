import type { JsonObject } from '../../base/text/json_object.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { componentOf, stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { readGoogleEvents } from './event_from_google.ts';
import { googleCalendarIdFromCategory, googleEventsUri } from './google_calendars.ts';
import { GoogleCalendarApiException } from './google_errors.ts';
import { listGoogleItems } from './google_pages.ts';
import { decodeGoogleJson, type GoogleRequest, type GoogleRequests } from './google_requests.ts';

/** The events of one calendar at Google, one by one. */
export class GoogleEvents {
  constructor(
    private readonly requests: GoogleRequests,
    private readonly account: CalendarAccount,
    readonly categoryId: string,
    private readonly isStopped: () => boolean = () => false,
  ) {}

  /** Reads an event. Null when it is gone. One that was deleted a short while ago is still there, as cancelled. */
  async find(id: string, operation: string): Promise<JsonObject | null> {
    const response = await this.ask({ path: googleEventsUri(this.categoryId, id) });
    return isGone(response.status) ? null : decodeGoogleJson(response, operation);
  }

  /** Reads an event; for a day of a series, the series. Null when it is gone. */
  async findSeries(remoteId: string): Promise<JsonObject | null> {
    const item = await this.find(stripComponentMarker(remoteId), '读取待修改的 Google 日程');
    const seriesId = textForm(item?.recurringEventId);
    return seriesId ? this.find(seriesId, '读取 Google 循环日程') : item;
  }

  readAll(items: readonly JsonObject[]): Promise<readonly CalendarEvent[]> {
    return readGoogleEvents(items, { categoryId: this.categoryId, today: this.requests.today });
  }

  /** An event as the app has it. Null for what is cancelled or has no time. */
  async read(item: JsonObject): Promise<CalendarEvent | null> {
    return (await this.readAll([item]))[0] ?? null;
  }

  /** The day of its series that an event replaces, or that it leaves out. */
  async placeOf(item: JsonObject): Promise<DateTime | null> {
    const { originalStartTime: start } = item;
    const day = await this.read({ ...item, start, end: start, status: 'confirmed' });
    return day?.recurrenceIdDate ?? null;
  }

  /**
   * The id for a remote id. A day of a series that was never changed alone gets an id of its own only when it is asked
   * for.
   */
  async idOf(remoteId: string): Promise<string | null> {
    const day = componentOf(remoteId);
    return day ? this.findDay(stripComponentMarker(remoteId), day.recurrenceId) : remoteId;
  }

  /** Creates an event. Null: there is such an event already. */
  async create(event: JsonObject): Promise<JsonObject | null> {
    // Without these, a copy would lose its meeting and its attachments.
    const parameters = { conferenceDataVersion: '1', supportsAttachments: 'true' };
    const path = googleEventsUri(this.categoryId);
    const response = await this.ask({ method: 'POST', path, parameters, body: event });
    return response.status === 409 ? null : decodeGoogleJson(response, '创建 Google 日程', [200, 201]);
  }

  /** Changes an event. Null when somebody was faster, and it is another one by now. */
  async update(item: JsonObject, operation: string): Promise<JsonObject | null> {
    const path = googleEventsUri(this.categoryId, String(item.id));
    const response = await this.ask({ method: 'PUT', path, body: item, headers: ifMatch(item.etag) });
    return response.status === 412 || isGone(response.status) ? null : decodeGoogleJson(response, operation);
  }

  /** Deletes an event. False when it is another one by now. */
  async delete(id: string, etag: string): Promise<boolean> {
    const path = googleEventsUri(this.categoryId, id);
    const response = await this.ask({ method: 'DELETE', path, headers: ifMatch(etag) });
    if (response.status === 412) return false;
    if (response.status === 204 || isGone(response.status)) return true;
    throw new GoogleCalendarApiException(response, '删除 Google 日程');
  }

  /** Moves an event into this calendar, from another one of the account. False when it is not there any more. */
  async moveFrom(categoryId: string, id: string): Promise<boolean> {
    const destination = googleCalendarIdFromCategory(this.categoryId);
    const path = `${googleEventsUri(categoryId, id)}/move`;
    const response = await this.ask({ method: 'POST', path, parameters: { destination } });
    if (isGone(response.status)) return false;
    decodeGoogleJson(response, '移动 Google 日程');
    return true;
  }

  /** The days of a series that were changed or cancelled alone. */
  async listDays({ id, iCalUID }: JsonObject): Promise<readonly JsonObject[]> {
    const path = googleEventsUri(this.categoryId);
    const days = { iCalUID: textForm(iCalUID) ?? '', showDeleted: 'true', maxResults: '2500' };
    const items = await listGoogleItems(async page => {
      const response = await this.ask({ path, parameters: { ...days, ...page } });
      return decodeGoogleJson(response, '读取 Google 循环日程');
    });
    return items.filter(({ recurringEventId }) => recurringEventId === id);
  }

  /** Asks for the id of a day. Null when the series does not have that day. */
  async findDay(seriesId: string, recurrenceId: string): Promise<string | null> {
    const series = await this.find(seriesId, '读取 Google 循环日程');
    const { start } = series ?? {};
    const moment = DateTime.parse(recurrenceId);
    if (!isJsonObject(start) || !moment) return null;
    const originalStart = start.date
      ? moment.formatDateKey()
      : zonedWallTimeToUtc(moment, textForm(start.timeZone)).toIso();
    const path = `${googleEventsUri(this.categoryId, seriesId)}/instances`;
    const response = await this.ask({ path, parameters: { originalStart, showDeleted: 'true' } });
    if (isGone(response.status)) return null;
    const [day] = readList(decodeGoogleJson(response, '读取 Google 循环日程').items) ?? [];
    return isJsonObject(day) ? textForm(day.id) : null;
  }

  private ask(request: GoogleRequest) {
    return this.requests.googleCalendarRequest(this.account, { ...request, isStopped: this.isStopped });
  }
}

function isGone(status: number): boolean {
  return status === 404 || status === 410;
}

function ifMatch(etag: unknown): Readonly<Record<string, string>> {
  return etag ? { 'if-match': String(etag) } : {};
}
