import { SubscriptionReminderMode } from '../../app_state/enumerations.ts';
import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import {
  isSet,
  parseInteger,
  readList,
  readStoredObject,
  readText,
  textForm,
} from '../../base/text/stored_values.ts';
import { EventReminder } from '../model/event_reminder.ts';
import { readLooseSyncFields, SyncRecord, syncFieldsToJson } from '../model/sync_record.ts';

type CategoryFields = FieldsOf<CalendarCategory>;
export type CategoryChanges = Changes<CategoryFields>;

export const defaultColor = 0xff2196f3;

/** One calendar of an account. Everything on the calendar belongs to one. */
export class CalendarCategory extends SyncRecord {
  readonly id: string;
  readonly name: string;
  readonly accountId: string;
  /** Whether events of an outside calendar ring as it says or as the app does by itself. */
  readonly subscriptionReminderMode: SubscriptionReminderMode;
  readonly isWritable: boolean;
  /** Whether the user has switched the calendar on. */
  readonly isEnabled: boolean;
  readonly isDeletable: boolean;
  /** Whether the calendar came with the app. */
  readonly isSystem: boolean;
  /** What its server says of its state. In the default calendar it tells instead which others the user has deleted. */
  readonly ctag: string | null;
  readonly calDavSyncToken: string | null;
  readonly googleSyncToken: string | null;
  /** The reminders that Google gives each event without any of its own. */
  readonly googleDefaultReminders: readonly EventReminder[] | null;
  /** ARGB */
  readonly color: number;
  /** Address of an outside calendar or a subscription, else empty. */
  readonly calendarUrl: string;
  /** Name and colour that its server last gave; the user may have chosen others. */
  readonly serverName: string | null;
  readonly serverColor: number | null;
  /** Fields that a later version of the app has written in the cloud. They are sent back as they came. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: CategoryChanges & Pick<CategoryFields, 'name' | 'accountId'>) {
    super(values);
    this.id = values.id ?? crypto.randomUUID();
    this.name = values.name;
    this.accountId = values.accountId;
    this.subscriptionReminderMode = values.subscriptionReminderMode ?? 'source';
    this.isWritable = values.isWritable ?? true;
    this.isEnabled = values.isEnabled ?? true;
    this.isDeletable = values.isDeletable ?? true;
    this.isSystem = values.isSystem ?? false;
    this.ctag = values.ctag ?? null;
    this.calDavSyncToken = values.calDavSyncToken ?? null;
    this.googleSyncToken = values.googleSyncToken ?? null;
    this.googleDefaultReminders = values.googleDefaultReminders ?? null;
    this.color = values.color ?? defaultColor;
    this.calendarUrl = values.calendarUrl ?? '';
    this.serverName = values.serverName ?? null;
    this.serverColor = values.serverColor ?? null;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  copyWith(changes: CategoryChanges): CalendarCategory {
    return new CalendarCategory(changedFields<CategoryFields>(this, changes));
  }

  toJson(): StoredForm<CategoryFields> {
    return {
      id: this.id,
      name: this.name,
      accountId: this.accountId,
      subscriptionReminderMode: this.subscriptionReminderMode,
      isWritable: Number(this.isWritable),
      isEnabled: Number(this.isEnabled),
      isDeletable: Number(this.isDeletable),
      isSystem: Number(this.isSystem),
      ctag: this.ctag,
      calDavSyncToken: this.calDavSyncToken,
      googleSyncToken: this.googleSyncToken,
      // Left out of the text when there are none.
      googleDefaultReminders: this.googleDefaultReminders?.map(reminder => reminder.toJson()),
      color: this.color,
      calendarUrl: this.calendarUrl,
      serverName: this.serverName ?? undefined,
      serverColor: this.serverColor ?? undefined,
      unknownCloudFields: this.unknownCloudFields ?? undefined,
      ...syncFieldsToJson(this),
    };
  }

  /** Fails without id, name or account. A flag that is missing is off. */
  static fromJson(json: unknown): CalendarCategory {
    if (!isJsonObject(json)) throw new TypeError('A calendar is stored as an object');
    const { id, name, accountId } = json;
    if (typeof id !== 'string' || typeof name !== 'string' || typeof accountId !== 'string') {
      throw new TypeError('A calendar needs id, name and account');
    }
    const stored: CategoryFields = {
      id,
      name,
      accountId,
      subscriptionReminderMode:
        SubscriptionReminderMode.read(textForm(json.subscriptionReminderMode)?.trim()) ?? 'source',
      isWritable: isSet(json.isWritable),
      isEnabled: isSet(json.isEnabled),
      isDeletable: isSet(json.isDeletable),
      isSystem: isSet(json.isSystem),
      ctag: readText(json.ctag),
      calDavSyncToken: textForm(json.calDavSyncToken),
      googleSyncToken: textForm(json.googleSyncToken),
      googleDefaultReminders: readList(json.googleDefaultReminders)?.map(EventReminder.fromJson) ?? null,
      color: parseInteger(json.color) ?? defaultColor,
      calendarUrl: readText(json.calendarUrl) ?? '',
      serverName: readText(json.serverName),
      serverColor: parseInteger(json.serverColor),
      unknownCloudFields: readStoredObject(json.unknownCloudFields),
      ...readLooseSyncFields(json),
    };
    return new CalendarCategory(stored);
  }
}
