import { deviceKey } from '../../app_state/device_services.ts';
import type { Clock } from '../../base/time/clock.ts';
import { readIcsProperty } from '../../calendar_core/ics/properties.ts';
import type { OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { uidOf } from '../../events/series/detached_exceptions.ts';
import { copyIcsText, editIcsText } from '../../exchange/ics/edit/edit_ics_text.ts';
import { EventFile } from '../../exchange/ics/edit/event_file.ts';
import { IcsEditError } from '../../exchange/ics/edit/ics_edit_error.ts';
import { splitTurns } from '../../exchange/ics/edit/split_turns.ts';
import { parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import {
  ChangedThereError,
  FamilySender,
  type GroupChange,
  type GroupPlace,
  type OpenGroup,
  type Origin,
} from './family_sender.ts';
import { eventsOfFile } from './file_events.ts';

export interface OpenFile {
  /** The remote id of the file. */
  readonly name: string;
  readonly text: string;
  /** Empty where the server does not tell one. */
  readonly etag: string;
  /** The calendar in which the file lies by now. */
  readonly categoryId: string;
}

/** Where the files of a calendar lie. */
export interface FilePlace {
  /** Opens a file wherever it is by now. Null: it is gone. */
  open(name: string, uid: string, isMovedHere: boolean): Promise<OpenFile | null>;
  /** Stores a new file and gives its etag. Null: there is one already. */
  create(name: string, text: string): Promise<string | null>;
  /** Stores a changed file and gives its new etag. Null: somebody was faster. */
  update(file: OpenFile, text: string): Promise<string | null>;
  /** Deletes a file. False: somebody was faster. */
  remove(file: OpenFile): Promise<boolean>;
  nameOfNew(uid: string): string;
  /** The text of a file for an event that is not there yet. */
  newText(event: CalendarEvent): string;
}

interface FileGroup extends OpenGroup {
  readonly file: OpenFile;
}

/** Sends to calendars that keep an event, or a series with its changed days, as a file. */
export abstract class FileSender extends FamilySender<FileGroup> {
  override async send(change: OutgoingChange<CalendarEvent>): Promise<SendResult<CalendarEvent>> {
    try {
      return await super.send(change);
    } catch (error) {
      if (!(error instanceof IcsEditError)) throw error;
      return { isSent: false, text: error.message };
    }
  }

  protected abstract filesOf(categoryId: string): FilePlace | null;

  protected placeOf(categoryId: string): GroupPlace<FileGroup> | null {
    const files = this.filesOf(categoryId);
    const formerOf = (id: string) => this.filesOf(id) ?? files;
    return files && new FileGroups(files, this.services.get(deviceKey).clock, formerOf);
  }
}

class FileGroups implements GroupPlace<FileGroup> {
  constructor(
    private readonly files: FilePlace,
    private readonly clock: Clock,
    private readonly filesOf: (categoryId: string) => FilePlace | null,
  ) {}

  async open(known: CalendarEvent, isMovedHere: boolean): Promise<FileGroup | null> {
    const uid = uidOf(known);
    const name = known.remoteId
      ? stripComponentMarker(known.remoteId)
      : (this.filesOf(known.categoryId)?.nameOfNew(uid) ?? '');
    const file = await this.openWhole(name, uid, isMovedHere);
    return file && { file, categoryId: file.categoryId, events: eventsIn(file, uid) };
  }

  /** What has left a series takes along all that others have written into its file. */
  async create(
    { wanted }: GroupChange,
    origin: Origin<FileGroup> | null,
  ): Promise<readonly CalendarEvent[] | null> {
    const { files, clock } = this;
    const whole = wanted.find(({ recurrenceId }) => recurrenceId === '');
    if (!whole) return [];
    const { instant } = clock;
    const copy =
      origin && copyIcsText(origin.open.file.text, origin.event, { previous: origin.there, wanted, instant });
    const text = copy ?? editIcsText(files.newText(whole), { previous: [whole], wanted, instant }) ?? '';
    const name = files.nameOfNew(uidOf(whole));
    const etag = await files.create(name, text);
    return etag === null ? null : eventsIn({ name, text, etag }, uidOf(whole));
  }

  async write(
    { file }: FileGroup,
    { previous, wanted }: GroupChange,
  ): Promise<readonly CalendarEvent[] | null> {
    const { files, clock } = this;
    const text = editIcsText(file.text, { previous, wanted, instant: clock.instant });
    if (text === null) return (await files.remove(file)) ? [] : null;
    const etag = text === file.text ? file.etag : await files.update(file, text);
    const [first] = wanted;
    return etag === null ? null : eventsIn({ ...file, text, etag }, first ? uidOf(first) : '');
  }

  /**
   * Opens a file. Where later days of its series follow one that was changed, they get a file of their own before
   * anything else is written.
   */
  private async openWhole(name: string, uid: string, isMovedHere: boolean): Promise<OpenFile | null> {
    const { files, clock } = this;
    const open = await files.open(name, uid, isMovedHere);
    const [rest = '', ...parts] = open ? splitTurns(open.text, clock.instant) : [];
    if (!open || parts.length === 0) return open;
    for (const part of parts) {
      await files.create(files.nameOfNew(readIcsProperty(part, 'UID') ?? ''), part);
    }
    if ((await files.update(open, rest)) === null) throw new ChangedThereError();
    const isInRest = new EventFile(rest).eventsOf(uid).length > 0;
    return files.open(isInRest ? open.name : files.nameOfNew(uid), uid, false);
  }
}

function eventsIn({ name, text, etag }: Omit<OpenFile, 'categoryId'>, uid: string): readonly CalendarEvent[] {
  const { events } = parseIcsText(text, { keepsUntitled: true });
  return eventsOfFile({ href: name, etag, events: events.filter(event => uidOf(event) === uid) });
}
