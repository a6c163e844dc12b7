import { CalendarAccountType } from '../../app_state/enumerations.ts';
import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import { readDate, readEach, readText } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { SqlRow, SqlValue } from '../../platform/sqlite.ts';
import { CalendarCategory } from './calendar_category.ts';

type AccountFields = FieldsOf<CalendarAccount>;
/** Fields that are known until the app ends: what the user typed, and what was found at the server. */
type UnstoredFields = 'email' | 'server' | 'icsUrl' | 'principal' | 'homeSet' | 'path';
/** An account as a row. The calendars that could not be read go back among the others. */
export type AccountRow = StoredForm<AccountFields, UnstoredFields | 'unreadCalendars', SqlValue>;
export type AccountChanges = Changes<AccountFields>;

/** Where calendars come from: the app itself, a server, subscriptions, the device. Texts are empty when there is none. */
export class CalendarAccount {
  readonly id: string;
  readonly type: CalendarAccountType;
  readonly displayName: string;
  /** The base address of its server. */
  readonly url: string;
  readonly username: string;
  readonly password: string;
  /** The tokens of OAuth: one gives access, the other fetches the next one. */
  readonly token: string;
  readonly refreshToken: string;
  readonly tokenExpiredAt: DateTime | null;
  /** Its calendars, in the order in which they are shown. */
  readonly calendars: readonly CalendarCategory[];
  /** Calendars that could not be read, as they are stored: they go back with the rest. */
  readonly unreadCalendars: readonly unknown[];

  readonly email: string;
  readonly server: string;
  readonly icsUrl: string;
  readonly principal: string;
  readonly homeSet: string;
  readonly path: string;

  constructor(values: AccountChanges & Pick<AccountFields, 'type' | 'displayName'>) {
    this.id = values.id ?? crypto.randomUUID();
    this.type = values.type;
    this.displayName = values.displayName;
    this.url = values.url ?? '';
    this.username = values.username ?? '';
    this.password = values.password ?? '';
    this.token = values.token ?? '';
    this.refreshToken = values.refreshToken ?? '';
    this.tokenExpiredAt = values.tokenExpiredAt ?? null;
    this.calendars = values.calendars ?? [];
    this.unreadCalendars = values.unreadCalendars ?? [];
    this.email = values.email ?? '';
    this.server = values.server ?? '';
    this.icsUrl = values.icsUrl ?? '';
    this.principal = values.principal ?? '';
    this.homeSet = values.homeSet ?? '';
    this.path = values.path ?? '';
  }

  copyWith(changes: AccountChanges): CalendarAccount {
    return new CalendarAccount(changedFields<AccountFields>(this, changes));
  }

  /** The account as a row. Password and tokens lie with the secrets: their columns stay empty. */
  toRow(): AccountRow {
    const calendars = [...this.calendars.map(calendar => calendar.toJson()), ...this.unreadCalendars];
    return {
      id: this.id,
      type: CalendarAccountType.textOf(this.type),
      displayName: this.displayName,
      url: this.url,
      username: this.username,
      password: null,
      token: null,
      refreshToken: null,
      tokenExpiredAt: this.tokenExpiredAt?.toIso() ?? null,
      calendars: JSON.stringify(calendars),
    };
  }

  /** Reads an account from its row, in which earlier versions kept password and tokens. */
  static fromRow(row: SqlRow): CalendarAccount {
    const { id, displayName } = row;
    const type = CalendarAccountType.values.find(member => CalendarAccountType.textOf(member) === row.type);
    const list: unknown = JSON.parse(String(row.calendars));
    if (typeof id !== 'string' || typeof displayName !== 'string' || !type || !Array.isArray(list)) {
      throw new TypeError('An account needs id, type, name and calendars');
    }
    const stored: Omit<AccountFields, UnstoredFields> = {
      id,
      type,
      displayName,
      url: textOf(row.url),
      username: textOf(row.username),
      password: textOf(row.password),
      token: textOf(row.token),
      refreshToken: textOf(row.refreshToken),
      tokenExpiredAt: readDate(row.tokenExpiredAt),
      ...readCalendars(id, list),
    };
    return new CalendarAccount(stored);
  }
}

function textOf(value: unknown): string {
  return readText(value) ?? '';
}

function readCalendars(
  accountId: string,
  list: readonly unknown[],
): Pick<AccountFields, 'calendars' | 'unreadCalendars'> {
  const { values, unread } = readEach(list, CalendarCategory.fromJson);
  if (unread.length > 0) {
    console.error(`[CalendarAccount] ${unread.length} calendars of ${accountId} cannot be read`);
  }
  return { calendars: values, unreadCalendars: unread };
}
