import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { DeviceOccurrence } from '../../calendar_ui/check/device_calendars.ts';
import type { ChangeSender, OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { outsideLink } from '../../events/series/detached_exceptions.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import {
  copyIcsText,
  editIcsText,
  nameInFile,
  removeFromIcsText,
} from '../../exchange/ics/edit/edit_ics_text.ts';
import { refuseUnheldRepeat } from '../../exchange/ics/edit/edit_repeat.ts';
import type { EventName } from '../../exchange/ics/edit/event_file.ts';
import {
  componentOf,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';
import { IcsWriter } from '../../exchange/ics/write/ics_writer.ts';
import { nameNow, seriesLeftBy, withoutSeries } from '../sync/series_in_file.ts';
import { DeviceFiles } from './device_files.ts';

type EventChange = OutgoingChange<CalendarEvent>;

/** Writes what was changed here into the calendars of the device, and leaves all else in them as it is. */
export class DeviceSender implements ChangeSender<CalendarEvent> {
  constructor(private readonly services: Services) {}

  async send(change: EventChange): Promise<SendResult<CalendarEvent>> {
    const { record, categoryId, remoteId, firstCreate } = change;
    const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
    if (!category) return { isSent: true };
    const files = this.filesOf(categoryId);
    if (record) return { isSent: true, record: await this.save(files, { ...change, record }) };
    const known = new Set([remoteId, firstCreate ?? ''].filter(id => id !== ''));
    for (const id of known) {
      const name = componentOf(id) ?? { uid: id, recurrenceId: '' };
      const { events } = this.services.get(eventManagerKey);
      await this.delete(files, id, text => nameNow(text, name, events));
    }
    return { isSent: true };
  }

  private async save(
    files: DeviceFiles,
    change: EventChange & { readonly record: CalendarEvent },
  ): Promise<CalendarEvent> {
    const { record, remoteId } = change;
    const { clock } = this.services.get(deviceKey);
    const { instant } = clock;
    const others = this.eventsOf(record).filter(({ id }) => id !== record.id);
    const { uid, recurrenceId } = nameInFile(record);
    // A day that was changed alone for the first time differs from what its series says.
    const series = others.find(other => other.recurrenceId === '' && nameInFile(other).uid === uid) ?? null;
    const previous = recurrenceId !== '' && remoteId === '' ? series : change.previous;
    if (remoteId === '') await change.noteCreate(withNames(record, uid).remoteId);
    const file = await files.read(stripComponentMarker(remoteId) || uid);
    const edited = file && editIcsText(file.text, { previous, record, instant });
    if (edited) {
      const isDone = edited === file.text || (await files.write(edited, file));
      return isDone ? withNames(record, file.uid) : this.save(files, change);
    }
    if (recurrenceId !== '')
      return this.save(files, { ...change, record: withoutSeries(record), remoteId: '' });

    refuseUnheldRepeat(record);
    const origin = seriesLeftBy(record, others);
    const left = origin && (await files.read(stripComponentMarker(origin.remoteId)));
    const copy = left && copyIcsText(left.text, { previous: origin, record, instant });
    const isNew = await files.write(copy || new IcsWriter(clock).writeCalendar(record));
    // An earlier try has arrived.
    return isNew ? withNames(record, uid) : this.save(files, { ...change, previous: null });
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
    return this.delete(this.filesOf(calendarId), eventId, () => ({ uid, recurrenceId }));
  }

  /** False when it is gone already. */
  private async delete(
    files: DeviceFiles,
    remoteId: string,
    nameIn: (text: string) => EventName | null,
  ): Promise<boolean> {
    const file = await files.read(stripComponentMarker(remoteId));
    const name = file && nameIn(file.text);
    if (!name) return false;
    const rest = removeFromIcsText(file.text, name, this.services.get(deviceKey).clock.instant);
    if (rest === null) await files.remove(file.uid);
    else if (rest !== file.text && !(await files.write(rest, file)))
      return this.delete(files, remoteId, nameIn);
    return true;
  }

  private filesOf(categoryId: string): DeviceFiles {
    return new DeviceFiles(this.services.get(deviceKey).deviceCalendars, categoryId);
  }

  private eventsOf({ categoryId }: CalendarEvent): readonly CalendarEvent[] {
    return this.services.get(eventManagerKey).eventsOfCategory(categoryId);
  }
}

/** By which the device knows it from now on. What it says by then is still to be read. */
function withNames(record: CalendarEvent, uid: string): CalendarEvent {
  const named = record.copyWith({ icsUid: nameInFile(record).uid, etag: '' });
  return named.copyWith({ remoteId: record.recurrenceId === '' ? uid : icsComponentIdentity(uid, named) });
}
