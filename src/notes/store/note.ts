import { Enumeration, type MemberOf } from '../../app_state/enumeration.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { noteHtmlToPlainText } from '../../richtext/delta/html_to_text.ts';

/** Whether the cloud has this version of a note; pending: not yet. */
export const NoteSyncState = new Enumeration('NoteSyncState', ['pending', 'synced', 'failed']);
export type NoteSyncState = MemberOf<typeof NoteSyncState>;

export type NoteFields = Omit<FieldsOf<Note>, 'plainText' | 'date'>;

export const defaultNoteColor = 0xff4caf50;

export class Note {
  /** A decimal number, which is never given twice; empty until the note is stored. */
  readonly id: string;
  /** The cloud's id; empty until it has one. */
  readonly remoteId: string;
  readonly title: string;
  /** The text, as HTML. */
  readonly content: string;
  /** Whether the stored text could not be read. It stays as it is, and nobody may take the note for an empty one. */
  readonly isUnreadable: boolean;
  /** ARGB; 0 for the colour of the calendar of notes. */
  readonly colorValue: number;
  readonly createdAt: DateTime;
  readonly updatedAt: DateTime;
  /** Set only by earlier versions: a deleted note has no row any more. */
  readonly isDeleted: boolean;
  readonly isStar: boolean;
  readonly isLock: boolean;
  /** Empty for none, as is `groupUuid`. */
  readonly tag: string;
  readonly groupUuid: string;
  /** Whether the cloud does not know yet that the note was moved to its group. */
  readonly groupDirty: boolean;
  /** The day on which the calendar shows the note; 0 for none. */
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly syncStatus: NoteSyncState;
  readonly syncError: string;
  /** Fields in the cloud that only a newer version of the app knows: they go back as they came. */
  readonly unknownCloudFields: JsonObject | null;
  #plainText: string | null = null;

  constructor(values: Changes<NoteFields>) {
    this.id = values.id ?? '';
    this.remoteId = values.remoteId ?? '';
    this.title = values.title ?? '';
    this.content = values.content ?? '';
    this.isUnreadable = values.isUnreadable ?? false;
    this.colorValue = values.colorValue ?? defaultNoteColor;
    this.createdAt = values.createdAt ?? noteTime(0);
    this.updatedAt = values.updatedAt ?? this.createdAt;
    this.isDeleted = values.isDeleted ?? false;
    this.isStar = values.isStar ?? false;
    this.isLock = values.isLock ?? false;
    this.tag = values.tag ?? '';
    this.groupUuid = values.groupUuid ?? '';
    this.groupDirty = values.groupDirty ?? false;
    this.year = values.year ?? 0;
    this.month = values.month ?? 0;
    this.day = values.day ?? 0;
    this.syncStatus = values.syncStatus ?? 'pending';
    this.syncError = values.syncError ?? '';
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  /** The text without its markup; "[图片]" stands for a picture. Worked out when it is first asked for. */
  get plainText(): string {
    this.#plainText ??= noteHtmlToPlainText(this.content).trim();
    return this.#plainText;
  }

  /** The day on which the calendar shows the note, or null. */
  get date(): DateTime | null {
    const { year, month, day } = this;
    return year > 0 && month > 0 && day > 0 ? DateTime.wall(year, month, day) : null;
  }

  copyWith(changes: Changes<NoteFields>): Note {
    return new Note(changedFields<NoteFields>(this, changes));
  }
}

/** A moment that also reads what the device's clock showed then. Only its milliseconds are stored. */
export function noteTime(instant: number): DateTime {
  return DateTime.inZone(instant, deviceTimeZone());
}
