import { deviceKey } from '../../app_state/device_services.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { DeviceOccurrence } from '../../calendar_ui/check/delete_on_device.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { editIcsText } from '../../exchange/ics/edit/edit_ics_text.ts';
import { IcsWriter } from '../../exchange/ics/write/ics_writer.ts';
import { type FilePlace, FileSender, type OpenFile } from '../sync/file_sender.ts';
import { DeviceFiles } from './device_files.ts';

/** Writes what was changed here into the calendars of the device, and leaves all else in them as it is. */
export class DeviceSender extends FileSender {
  protected filesOf(categoryId: string): FilePlace | null {
    const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
    const { deviceCalendars, clock } = this.services.get(deviceKey);
    const files = new DeviceFiles(deviceCalendars, categoryId);
    return category && new DevicePlace(categoryId, files, new IcsWriter(clock));
  }

  /** Deletes only this day of a series: later ones stay. False when the series is gone. */
  async deleteEventInstance(occurrence: DeviceOccurrence): Promise<boolean> {
    const { calendarId, eventId, start } = occurrence;
    const events = this.services.get(eventManagerKey).eventsOfCategory(calendarId);
    const series = events.find(({ remoteId }) => remoteId === eventId);
    const place = this.filesOf(calendarId);
    const file = await place?.open(eventId, eventId, false);
    if (!series || !place || !file) return false;
    const { allDay, startTimezone, startTimezoneDefinition } = series;
    const isFloating = allDay || !startTimezone;
    const date = isFloating ? start : toTimeZone(start.toUtc(), startTimezone, startTimezoneDefinition);
    const { instant } = this.services.get(deviceKey).clock;
    const wanted = [series.copyWith({ exDates: exDatesWith(series, date) })];
    const text = editIcsText(file.text, { previous: [series], wanted, instant });
    const isDone = text === null ? await place.remove(file) : (await place.update(file, text)) !== null;
    return isDone || this.deleteEventInstance(occurrence);
  }
}

/** The etag of an event that was just written: what the device makes of its text is still to be fetched. */
const unknownVersion = '';

class DevicePlace implements FilePlace {
  /** The files as they were read last: what has changed since is not overwritten. */
  private readonly seen = new Map<string, Awaited<ReturnType<DeviceFiles['read']>>>();

  constructor(
    private readonly categoryId: string,
    private readonly files: DeviceFiles,
    private readonly writer: IcsWriter,
  ) {}

  async open(name: string): Promise<OpenFile | null> {
    const file = await this.files.read(name);
    this.seen.set(name, file);
    return file && { name, text: file.text, etag: file.etag, categoryId: this.categoryId };
  }

  async create(_: string, text: string): Promise<string | null> {
    return (await this.files.write(text)) ? unknownVersion : null;
  }

  async update({ name }: OpenFile, text: string): Promise<string | null> {
    return (await this.files.write(text, this.seen.get(name))) ? unknownVersion : null;
  }

  async remove({ name }: OpenFile): Promise<boolean> {
    await this.files.remove(name);
    return true;
  }

  nameOfNew(uid: string): string {
    return uid;
  }

  newText(event: CalendarEvent): string {
    return this.writer.writeCalendar(event);
  }
}
