import { deviceKey } from '../../app_state/device_services.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { DeviceOccurrence } from '../../calendar_ui/check/device_calendars.ts';
import type { SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { outsideLink } from '../../events/series/detached_exceptions.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { removeFromIcsText } from '../../exchange/ics/edit/edit_ics_text.ts';
import { refuseUnheldRepeat } from '../../exchange/ics/edit/edit_repeat.ts';
import { type EventName, nameInFile } from '../../exchange/ics/edit/event_file.ts';
import {
  componentOf,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';
import { IcsWriter } from '../../exchange/ics/write/ics_writer.ts';
import { type FilePlace, FileSender } from '../sync/file_sender.ts';
import { DeletedThereError, type EventChange, namesOf, type SavedChange } from '../sync/linked_sender.ts';
import { nameNow, withoutSeries } from '../sync/series_in_file.ts';
import { DeviceFiles } from './device_files.ts';

/** Writes what was changed here into the calendars of the device, and leaves all else in them as it is. */
export class DeviceSender extends FileSender {
  protected async save(change: SavedChange): Promise<SendResult<CalendarEvent>> {
    const { categoryId } = change;
    const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
    return category
      ? { isSent: true, record: await this.saveIn(this.filesOf(categoryId), change) }
      : { isSent: true };
  }

  protected async delete(change: EventChange): Promise<SendResult<CalendarEvent>> {
    const { categoryId } = change;
    const files = this.filesOf(categoryId);
    const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
    for (const id of category ? namesOf(change) : []) {
      const name = componentOf(id) ?? { uid: id, recurrenceId: '' };
      const { events } = this.services.get(eventManagerKey);
      await this.deleteIn(files, id, text => nameNow(text, name, events));
    }
    return { isSent: true };
  }

  private async saveIn(files: DeviceFiles, change: SavedChange): Promise<CalendarEvent> {
    const { record, remoteId } = change;
    const { clock } = this.services.get(deviceKey);
    const { instant } = clock;
    const { uid, recurrenceId } = nameInFile(record);
    if (remoteId === '') await change.noteCreate(withNames(record, uid).remoteId);
    const { file } = await this.openFile(filesIn(files), stripComponentMarker(remoteId) || uid, uid);
    const edited = file && (await this.editFile(file.text, change));
    if (edited) {
      const isDone = edited === file.text || (await files.write(edited, file));
      return isDone ? withNames(record, file.uid) : this.saveIn(files, change);
    }
    if (this.wasThere(change)) throw new DeletedThereError();
    if (recurrenceId !== '')
      return this.saveIn(files, { ...change, record: withoutSeries(record), remoteId: '' });

    refuseUnheldRepeat(record);
    const copy = await this.copyOfSeries(change, id => files.read(stripComponentMarker(id)), instant);
    const isNew = await files.write(copy || new IcsWriter(clock).writeCalendar(record));
    // An earlier try has arrived.
    return isNew ? withNames(record, uid) : this.saveIn(files, { ...change, previous: null });
  }

  /** Only this day of a series: later ones stay. False when the series is gone. */
  async deleteEventInstance({ calendarId, eventId, start }: DeviceOccurrence): Promise<boolean> {
    const events = this.services.get(eventManagerKey).eventsOfCategory(calendarId);
    const series = events.find(({ remoteId }) => remoteId === eventId);
    if (!series) return false;
    const { allDay, startTimezone, startTimezoneDefinition } = series;
    const isFloating = allDay || !startTimezone;
    const date = isFloating ? start : toTimeZone(start.toUtc(), startTimezone, startTimezoneDefinition);
    const { icsUid: uid, recurrenceId } = outsideLink(series, date);
    return this.deleteIn(this.filesOf(calendarId), eventId, () => ({ uid, recurrenceId }));
  }

  /** False when it is gone already. */
  private async deleteIn(
    files: DeviceFiles,
    remoteId: string,
    nameIn: (text: string) => EventName | null,
  ): Promise<boolean> {
    const known = stripComponentMarker(remoteId);
    const { file } = await this.openFile(filesIn(files), known, componentOf(remoteId)?.uid ?? known);
    const name = file && nameIn(file.text);
    if (!name) return false;
    const rest = removeFromIcsText(file.text, name, this.services.get(deviceKey).clock.instant);
    if (rest === null) await files.remove(file.uid);
    else if (rest !== file.text && !(await files.write(rest, file)))
      return this.deleteIn(files, remoteId, nameIn);
    return true;
  }

  private filesOf(categoryId: string): DeviceFiles {
    return new DeviceFiles(this.services.get(deviceKey).deviceCalendars, categoryId);
  }
}

function filesIn(files: DeviceFiles): FilePlace<NonNullable<Awaited<ReturnType<DeviceFiles['read']>>>> {
  return {
    read: uid => files.read(uid),
    create: (_, text) => files.write(text),
    update: (_, text, file) => files.write(text, file),
    nameOfNew: uid => uid,
  };
}

/** By which the device knows it from now on. What it says by then is still to be read. */
function withNames(record: CalendarEvent, uid: string): CalendarEvent {
  const named = record.copyWith({ icsUid: nameInFile(record).uid, etag: '' });
  return named.copyWith({ remoteId: record.recurrenceId === '' ? uid : icsComponentIdentity(uid, named) });
}
