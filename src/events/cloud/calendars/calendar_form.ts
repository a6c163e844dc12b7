import { isJsonObject, type JsonObject } from '../../../base/text/json_object.ts';
import { parseInteger, readDate, textForm } from '../../../base/text/stored_values.ts';
import type { PulledRow } from '../../../cloud/cloud_kind.ts';
import {
  defaultAccountId,
  isPresetAccountId,
  subscriptionAccountId,
} from '../../calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../calendars/calendar_category.ts';
import { unknownFieldsOf } from '../unknown_fields.ts';

type Accounts = Pick<CalendarAccountManager, 'findAccount'>;

/** The place of a calendar that is in no list. */
const noPlace = 999_999;
const defaultPulledColor = 0xff9e9e9e;

/** A calendar as the cloud keeps it. Each key is always there, and in this order. */
export function categoryCloudForm(category: CalendarCategory, accounts: Accounts): JsonObject {
  const { accountId, isSystem } = category;
  const place = categoryDisplayOrder(category, accounts);
  return {
    name: category.name,
    url: category.calendarUrl,
    // The cloud has colours as signed numbers.
    color: category.color | 0,
    type: accountId === subscriptionAccountId ? 2 : isSystem ? 0 : 1,
    disable: !category.isEnabled,
    desc: '',
    path: '',
    username: '',
    password: '',
    ctag: category.ctag ?? '',
    href: '',
    display_order: place,
    ext_data: {
      id: category.id,
      accountId,
      isWritable: category.isWritable,
      isDeletable: category.isDeletable,
      isSystem,
      displayOrder: place,
      createdAt: category.createdAt?.toIso(),
      updatedAt: category.updatedAt?.toIso(),
    },
  };
}

export function categoryUserData({ accountId, id }: CalendarCategory): string {
  return `${accountId}::${id}`;
}

/** Reads a calendar of the cloud; fails for what is none. What only this device knows of it comes from `present`. */
export function categoryFromCloudForm(
  { id, clientId, data }: PulledRow,
  present: CalendarCategory | null,
): CalendarCategory {
  if (!isJsonObject(data)) throw new Error(`日历 remoteId=${id} 的数据为空或格式无效`);
  const exact = isJsonObject(data.ext_data) ? data.ext_data : {};
  const type = parseInteger(data.type) ?? 0;
  const flag = (value: unknown, usual: boolean) => (typeof value === 'boolean' ? value : usual);
  return new CalendarCategory({
    ...present,
    id: present?.id ?? (textForm(exact.id) || clientId || `category_${crypto.randomUUID()}`),
    accountId: present?.accountId ?? accountOf(type, exact),
    name: textForm(data.name) ?? '',
    calendarUrl: textForm(data.url) ?? '',
    ctag: textForm(data.ctag) || null,
    color: readColor(data.color),
    isSystem: flag(exact.isSystem, type === 0),
    isDeletable: flag(exact.isDeletable, type !== 0),
    isWritable: flag(exact.isWritable, type !== 2),
    isEnabled: data.disable !== true && data.disable !== 1,
    remoteId: id,
    createdAt: 'createdAt' in exact ? readDate(exact.createdAt) : present?.createdAt,
    updatedAt: 'updatedAt' in exact ? readDate(exact.updatedAt) : present?.updatedAt,
    unknownCloudFields: unknownFieldsOf(data, knownForm),
  });
}

const knownForm = categoryCloudForm(new CalendarCategory({ name: '', accountId: '' }), {
  findAccount: () => null,
});

function categoryDisplayOrder({ id, accountId }: CalendarCategory, accounts: Accounts): number {
  const place = accounts.findAccount(accountId)?.calendars.findIndex(category => category.id === id) ?? -1;
  return place < 0 ? noPlace : place;
}

/** The account of a pulled calendar. Outside accounts are linked on each device by itself. */
function accountOf(type: number, { accountId }: JsonObject): string {
  if (typeof accountId === 'string' && isPresetAccountId(accountId)) return accountId;
  return type === 2 ? subscriptionAccountId : defaultAccountId;
}

/** Reads a colour, also from a signed number. */
function readColor(value: unknown): number {
  return (parseInteger(value) || defaultPulledColor) >>> 0;
}
