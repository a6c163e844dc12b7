/*
 * Reads notices from loosely typed configuration and decides who sees them and when. Every field
 * gets a usable value on reading, so the checks further down need not deal with missing or
 * mistyped ones.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';

type Place = 'startup_popup' | 'almanac_banner';

/** A notice as the service has written it. */
export type RemoteAdSlot = ReturnType<typeof readSlot>;

/** The notices for one place, in their order. Entries for another place, or for none, are left out. */
export function readAdSlots(config: JsonObject, place: Place): readonly RemoteAdSlot[] {
  // Anything but a list counts as no notices.
  const list = Array.isArray(config.ad_list) ? config.ad_list : [];
  return list
    .filter(isJsonObject)
    .filter(entry => readConfigText(entry.slot_id) === place)
    .map(entry => readSlot(entry, place));
}

function readSlot(json: JsonObject, slotId: Place) {
  return {
    slotId,
    id: readConfigText(json.id) || slotId,
    enabled: readConfigFlag(json.enabled, false),
    /** Ids of the users who see the notice. If there are none, all do. */
    testUserIds: readUserIdList(json.test_user_id_list),
    styleToken: readConfigText(json.style_token).toLowerCase(),
    title: readConfigText(json.title),
    text: readConfigText(json.text),
    imageUrl: readConfigText(json.image_url),
    jumpUrl: readConfigText(json.jump_url),
    buttonText: readConfigText(json.button_text) || '立即查看',
    badge: readConfigText(json.badge),
    startAt: readConfigText(json.start_at),
    endAt: readConfigText(json.end_at),
    autoCloseSeconds: readConfigInt(json.auto_close_seconds, 0),
    cooldownMinutes: readConfigInt(json.cooldown_minutes, 1_440),
    /** How often the notice is shown in a day; 0 for any number. */
    maxShowCountPerDay: readConfigInt(json.max_show_count_per_day, 1),
    showDelaySeconds: readConfigInt(json.show_delay_seconds, 0),
    dismissible: readConfigFlag(json.dismissible, true),
  };
}

function readConfigText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

/**
 * Any number but 0 is true. Words are compared without case or outer spaces, and an unknown one
 * such as "maybe" gives the fallback.
 */
function readConfigFlag(value: unknown, otherwise: boolean): boolean {
  if (typeof value === 'boolean') return value;
  if (typeof value === 'number') return value !== 0;
  const word = readConfigText(value).toLowerCase();
  if (['1', 'true', 'yes', 'on'].includes(word)) return true;
  return ['0', 'false', 'no', 'off'].includes(word) ? false : otherwise;
}

/**
 * Fractions are cut off, so 2.9 gives 2. Negative or unreadable values give the fallback.
 */
function readConfigInt(value: unknown, otherwise: number): number {
  const number = parseInteger(typeof value === 'number' ? Math.trunc(value) : value);
  return number !== null && number >= 0 ? number : otherwise;
}

/**
 * Takes a list or a text with commas: "5,7,5" gives 5 and 7. Unreadable entries become 0 and are
 * filtered out.
 */
function readUserIdList(value: unknown): readonly number[] {
  const items = Array.isArray(value) ? value : readConfigText(value).split(',');
  return [...new Set(items.map(item => readConfigInt(item, 0)))].filter(id => id > 0);
}

/** The greatest length of a text that means a whole day, whatever time it names. */
const longestDate: Record<Place, number> = { startup_popup: 21, almanac_banner: 10 };

export function isVisibleNow(slot: RemoteAdSlot, now: DateTime): boolean {
  const { enabled, title, text, imageUrl, jumpUrl, startAt, endAt } = slot;
  if (!enabled || !(title || text || imageUrl) || !jumpUrl) return false;
  // A short text is compared by days. An end of "2025-06-20 18:00" has 16 characters, so a popup
  // stays through that whole day, while a banner ends at 18:00.
  const isAfter = (a: DateTime, b: DateTime, written: string) =>
    written.length <= longestDate[slot.slotId] ? a.daysSince(b) > 0 : a.isAfter(b);
  const start = DateTime.parse(startAt)?.toDeviceTime();
  const end = DateTime.parse(endAt)?.toDeviceTime();
  // A start or end that cannot be parsed sets no limit, and the exact moments of both still count
  // as visible.
  return !(start && isAfter(start, now, startAt)) && !(end && isAfter(now, end, endAt));
}

/**
 * Without a signed-in user, only notices for everybody match.
 */
export function matchesAudience({ testUserIds }: RemoteAdSlot, userId: number | undefined): boolean {
  return testUserIds.length === 0 || (userId !== undefined && testUserIds.includes(userId));
}
