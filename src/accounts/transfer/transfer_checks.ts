/*
 * Stops a move that would lose or change something, by throwing a TransferError with words for the
 * user; a check that returns has found nothing to object to. One check reads the raw answer of
 * Google or Outlook, whose extra fields a copy could not keep. The others take the snapshot to be
 * written and ask whether the target can hold its times, zones, reminders and rule. The order of
 * days is checked separately, because it needs an expander for the series.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { resolveTimeZone } from '../../calendar_core/time/resolve_time_zone.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import { normalizeTimeZoneId } from '../../calendar_core/time/zone_names.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { isGoogleOffset } from '../google/google_reminders.ts';
import { TransferError } from './transfer_error.ts';
import type { TransferSnapshot } from './transfer_snapshot.ts';

/** Refuses an event that Google or Outlook knows more of than a copy could keep. */
export function checkTransferableProviderEvent(type: 'google' | 'outlook', resource: JsonObject): void {
  const { organizer, isOrganizer, hasAttachments, isOnlineMeeting, conferenceData, eventType } = resource;
  const { showAs, sensitivity } = resource;
  const isInvited =
    type === 'google' ? isJsonObject(organizer) && organizer.self === false : isOrganizer === false;
  if (isInvited || hasItems(resource.attendees)) throw new TransferError('邀请或带参与人的日程暂不支持移动');
  const hasMore = hasAttachments === true || isOnlineMeeting === true || isPresent(conferenceData);
  if (hasMore || hasItems(resource.attachments)) {
    throw new TransferError('包含附件或在线会议的日程暂不能完整迁移');
  }
  if (type === 'google' && isPresent(eventType) && eventType !== 'default') {
    throw new TransferError('该平台的特殊类型日程暂不支持迁移');
  }
  // A missing value is held, and so passes. A word that is not listed is refused, even one the
  // service adds later: "tentative" could not be told apart from busy in the copy.
  const isHeld = (value: unknown, ...marks: readonly string[]) =>
    !isPresent(value) || marks.includes(String(value));
  if (isHeld(showAs, 'busy', 'free', 'unknown') && isHeld(sensitivity, 'normal', 'private', 'confidential'))
    return;
  throw new TransferError('此日程包含当前无法完整保留的隐私或忙闲设置，原日程已保留');
}

/** Refuses what the account would keep otherwise than it is, before anything is written there. */
export function checkTargetCanHoldSeries(
  { master, exceptions, members }: TransferSnapshot,
  { type }: CalendarAccount,
): void {
  // Changed days need a series to belong to, and must not repeat themselves. The loop below relies
  // on this when it asks the master for the rule.
  const isBroken = exceptions.size > 0 && !master.recurrence;
  if (isBroken || [...exceptions.values()].some(({ recurrence }) => recurrence)) {
    throw new TransferError('此重复系列的例外关联或规则不完整，原日程已保留');
  }
  // The checks grow stricter with the target. Local calendars need usable times alone, CalDAV also
  // a rule without special calendars, and Google and Outlook named zones and simple reminders on
  // top.
  for (const event of members) {
    checkTimes(event);
    if (type === 'local') continue;
    checkSchedule(event);
    if (type !== 'google' && type !== 'outlook') continue;
    // The rule is asked of the master, since a changed day has none of its own but still depends
    // on the clock of the series.
    if (master.recurrence && !event.allDay) checkNamedZones(event);
    if (type === 'outlook') checkMidnights(event);
    // With a local override, the reminders are not held against the target.
    if (!event.hasLocalReminderOverride) checkReminders(event.reminders ?? [], type);
  }
  if (type !== 'local' && unheldRepeat(master, type) !== null) {
    const target = type === 'outlook' ? 'Outlook ' : '目标日历';
    throw new TransferError(`${target}无法准确保存当前重复规则，原日程已保留`);
  }
}

function checkTimes(event: CalendarEvent): void {
  const { start, startTimezone, startTimezoneDefinition, allDay } = event;
  if (!start) throw new TransferError('日程缺少开始时间，原日程已保留，请先补全时间');
  if (allDay) return;
  // No zone at all is fine. The definition is passed along, so a zone may also be resolved by the
  // rules that came with the event.
  const isKnown = (zone: string | null, definition: string | null) =>
    !zone || resolveTimeZone(zone, start.year, definition) !== null;
  if (
    isKnown(startTimezone, startTimezoneDefinition) &&
    isKnown(endTimezoneOf(event), pickEndTimezoneDefinition(event))
  ) {
    return;
  }
  throw new TransferError('日程包含无法解析的时区，原日程已保留');
}

/** A series needs the rules of its clock, and these services know only those that have a common name. */
function checkNamedZones(event: CalendarEvent): void {
  // An offset such as GMT+08:00 passes checkTimes but is no zone name, so a series that uses it is
  // refused here.
  const isNamed = (zone: string | null) => !zone || isZoneName(normalizeTimeZoneId(zone) ?? '');
  if (isNamed(event.startTimezone) && isNamed(endTimezoneOf(event))) return;
  throw new TransferError('目标日历不认识这个循环日程的时区，原日程已保留');
}

/** Refuses an event from midnight to midnight: that is a whole day in Outlook. */
function checkMidnights({ allDay, start, end }: CalendarEvent): void {
  // Exactly one day is meant: from 2 March 0:00 to 3 March 0:00 is refused, to 4 March 0:00 is
  // not. An event without an end passes.
  if (allDay || !start?.isMidnight || !end?.isMidnight || end.daysSince(start) !== 1) return;
  throw new TransferError('Outlook 会把从 0 点到次日 0 点的日程显示为全天，请先调整时间或改为全天');
}

/** Outlook lets no day of a series go as far as the next one. */
export function checkDaysInOrder(
  { master, exceptions }: TransferSnapshot,
  expander: RecurrenceExpander,
): void {
  const { start } = master;
  // The key is the date the day had by the rule, the value what became of it.
  for (const [date, { start: moved }] of exceptions) {
    const day = DateTime.parse(date);
    if (!start || !day || !moved) continue;
    // Puts the two dates in order, so a move to an earlier day is checked like one to a later day.
    const [first, last] = [day.epochDay, moved.epochDay].sort((a, b) => a - b);
    // The start is added by hand, so the first day counts whatever the expander gives. The range
    // ends one day after the later date, so that this date is covered in full.
    const days = [start, ...expander.expandOccurrences(master, start, DateTime.ofEpochDay((last ?? 0) + 1))];
    // Both ends count, so landing on another day of the series is refused too. For a weekly series
    // from 2 March, moving the 9th to the 16th looks at 9 to 16 and finds the 16th. A change of
    // the hour alone leaves one date, the day itself, and passes.
    const isPassed = ({ epochDay }: DateTime) =>
      epochDay !== day.epochDay && epochDay >= (first ?? 0) && epochDay <= (last ?? 0);
    if (days.some(isPassed)) {
      throw new TransferError('Outlook 不支持把循环日程中的一天移到相邻的一天之外，原日程已保留');
    }
  }
}

function checkSchedule({ specialData, recurrence }: CalendarEvent): void {
  // An event with special data is refused even when it has no rule.
  const { dateFilter, skipHolidays, skipAdjustedWorkdays } = recurrence ?? {};
  if (!specialData && !dateFilter && !skipHolidays && !skipAdjustedWorkdays) return;
  throw new TransferError('目标日历无法准确表达农历、专题或节假日相关规则，请保留在Corvel日历中');
}

function checkReminders(reminders: readonly EventReminder[], type: 'google' | 'outlook'): void {
  // Google takes up to five reminders for an event, Outlook one.
  if (reminders.length > (type === 'google' ? 5 : 1)) {
    throw new TransferError('目标日历不支持当前提醒数量，请调整后重试');
  }
  // A reminder must be a single ring, whole minutes before the start. 90 seconds leave a remainder
  // of 30,000,000 microseconds and are refused. Mail is possible with Google alone, and without a
  // text of its own.
  const isPlain = ({
    trigger,
    action,
    description,
    continuous,
    repeatCount,
    repeatInterval,
  }: EventReminder) =>
    trigger.type === 'beforeStart' &&
    trigger.offset % microsPerMinute === 0 &&
    (type !== 'google' || isGoogleOffset(trigger.offset / microsPerMinute)) &&
    // A notification may have a text: in calendar files it must have one.
    (action === 'notification' || (type === 'google' && action === 'email' && !description)) &&
    !continuous &&
    repeatCount === null &&
    repeatInterval === null;
  if (!reminders.every(isPlain)) throw new TransferError('目标日历不支持当前自定义提醒，请调整后重试');
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}

/**
 * What is not a list counts as empty, so a missing field does not refuse an event.
 */
function hasItems(value: unknown): boolean {
  return (readList(value)?.length ?? 0) > 0;
}
