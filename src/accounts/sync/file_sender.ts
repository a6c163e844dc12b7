import { deviceKey } from '../../app_state/device_services.ts';
import { readIcsProperty } from '../../calendar_core/ics/properties.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { copyIcsText, editIcsText, readFromFile } from '../../exchange/ics/edit/edit_ics_text.ts';
import { EventFile } from '../../exchange/ics/edit/event_file.ts';
import { splitTurns } from '../../exchange/ics/edit/split_turns.ts';
import { DeletedThereError, LinkedSender, type SavedChange } from './linked_sender.ts';

/** Others may change a file again and again. */
const mostTries = 5;

/** Where files lie, by their names. */
export interface FilePlace<File> {
  read(name: string): Promise<File | null>;
  /** Nothing happens where somebody was faster. */
  create(name: string, text: string): Promise<unknown>;
  update(name: string, text: string, file: File): Promise<unknown>;
  nameOfNew(uid: string): string;
}

/** For calendars that keep an event, or a series with its changed days, as a file. */
export abstract class FileSender extends LinkedSender {
  /**
   * The file in which an event lies. Where later days of a series follow one that was changed, they get a file of their own
   * before anything else is written.
   */
  protected async openFile<File extends { readonly text: string }>(
    place: FilePlace<File>,
    name: string,
    uid: string,
  ): Promise<{ readonly name: string; readonly file: File | null }> {
    const { instant } = this.services.get(deviceKey).clock;
    for (let tries = 0; tries < mostTries; tries++) {
      const file = await place.read(name);
      const [rest = '', ...parts] = file ? splitTurns(file.text, instant) : [];
      if (!file || parts.length === 0) {
        const own = place.nameOfNew(uid);
        const isThere =
          !file || uid === '' || own === name || new EventFile(file.text).eventsOf(uid).length > 0;
        return isThere ? { name, file } : { name: own, file: await place.read(own) };
      }
      for (const part of parts) {
        await place.create(place.nameOfNew(readIcsProperty(part, 'UID') ?? ''), part);
      }
      await place.update(name, rest, file);
    }
    return { name, file: null };
  }

  /** The file with the user's change. Null when it does not have the event any more. */
  protected async editFile(text: string, change: SavedChange): Promise<string | null> {
    const { record, previous, series } = change;
    const theirs = record.recurrence && readFromFile(text, record);
    if (theirs) await this.deleteInNext(change, theirs);
    const { instant } = this.services.get(deviceKey).clock;
    return editIcsText(text, { previous, record, series, instant });
  }

  /** What leaves a series takes its guests, links and notes along, and what others have made of its days. */
  protected async copyOfSeries(
    { record, previous }: SavedChange,
    read: (remoteId: string) => Promise<{ readonly text: string } | null>,
    instant: number,
  ): Promise<string | null> {
    const others = this.othersOf(record);
    const whole = others.find(({ id }) => id === previous?.id) ?? null;
    const series = whole ?? this.seriesLeftBy(record, others);
    const file = series && (await read(series.remoteId));
    if (!series) return null;
    const part = (whole && previous) ?? series;
    const copy = file ? copyIcsText(file.text, { previous: part, record, series: whole, instant }) : null;
    if (whole && copy === null) throw new DeletedThereError();
    return copy;
  }

  /** Where nobody has noted it, as after a crash. */
  private seriesLeftBy(record: CalendarEvent, others: readonly CalendarEvent[]): CalendarEvent | undefined {
    const family = familyOf(record.id);
    return others.find(({ id, recurrenceId }) => recurrenceId === '' && familyOf(id) === family);
  }
}
