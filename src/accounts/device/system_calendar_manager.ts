import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import type { DeviceCalendar } from '../../platform/device_calendars.ts';
import { parseCalendarColor } from '../caldav/calendar_list.ts';
import { AccountRefresh, UnfetchedCalendarsError } from '../sync/account_refresh.ts';
import { AskedEvents, mayGoOn } from '../sync/asked_events.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import { dayInFile, eventsOfFile } from '../sync/file_events.ts';
import type { OutsideClient, SyncRun } from '../sync/outside_client.ts';
import { DeviceFiles } from './device_files.ts';
import { isLinkedHere } from './linked_calendars.ts';

const filesPerTurn = 20;

/** The calendars that the desktop keeps for all its programs. */
export class SystemCalendarManager implements OutsideClient {
  /**
   * The calendars that their last list did not have, under '', and the events that the last list of each calendar did
   * not have.
   */
  private readonly missing = new Map<string, ReadonlySet<string>>();

  constructor(private readonly services: Services) {}

  /** Asks for the calendars: nobody has to be let in, but somebody has to answer. */
  async signIn(): Promise<AccountChanges> {
    await this.device.list();
    return {};
  }

  describeError(error: unknown): string {
    // The list was there: the desktop says what is wrong with a calendar.
    const { cause } = error instanceof UnfetchedCalendarsError ? error : {};
    return cause instanceof Error ? cause.message : '获取系统日历失败';
  }

  async refreshCalendars(account: CalendarAccount, run: SyncRun): Promise<void> {
    const found = await this.device.list();
    if (run.shouldStop()) return;
    const refresh = new AccountRefresh(this.services, account, run, {
      keyOf: id => id,
      idOfNew: ({ href }) => href,
    });
    const shown = found.filter(calendar => !this.isShownElsewhere(calendar));
    const there = new Set(found.map(({ id }) => id));
    const missing = account.calendars.map(({ id }) => id).filter(id => !there.has(id));
    const gone = this.surelyMissing('', missing);
    await refresh.removeMissing([...shown.map(({ id }) => id), ...missing.filter(id => !gone.has(id))]);
    if (run.shouldStop()) return;
    const listed = shown.flatMap(listedCalendar);
    await refresh.updateCalendars(listed);
    await refresh.pullChanged(listed);
  }

  async pullEvents(category: CalendarCategory, _: CalendarAccount, run: SyncRun): Promise<boolean> {
    const asked = await AskedEvents.note(this.services, {
      category,
      familyOf: ({ remoteId }) => stripComponentMarker(remoteId),
      dayOf: dayInFile,
    });
    const device = new DeviceFiles(this.device, category.id);
    const listed = await device.list();
    const found = new Map<string, readonly CalendarEvent[]>();
    const { today } = this.services.get(deviceKey).clock;
    let count = 0;
    for (const { uid, etag, events: texts } of listed) {
      const known = asked.before.get(uid);
      const isSame = known?.every(event => event.etag === etag) === true;
      if (isSame && !(run.force && mayGoOn(known, today))) continue;
      const text = await device.textOf(texts);
      const { events } = parseIcsText(text, { keepsUntitled: true });
      // What cannot be read stays as it was.
      if (events.length > 0 || /^STATUS:CANCELLED/im.test(text))
        found.set(uid, eventsOfFile({ href: uid, etag, events }, known));
      if (++count % filesPerTurn === 0) await nextTurn();
    }
    const there = new Set(listed.map(({ uid }) => uid));
    const missing = [...asked.before.keys()].filter(uid => !there.has(uid));
    // Only a calendar without a revision is read again soon, and can wait for a second list.
    const gone = category.ctag ? new Set(missing) : this.surelyMissing(category.id, missing);
    return (await asked.store({ found, gone }, run.shouldStop)) !== null;
  }

  private get device() {
    return this.services.get(deviceKey).deviceCalendars;
  }

  /** Whether the user sees the calendar by another account. While changes of it are still on their way, it stays. */
  private isShownElsewhere({ id, address }: DeviceCalendar): boolean {
    const { accounts } = this.services.get(calendarAccountManagerKey);
    const { waiting } = this.services.get(syncQueueManagerKey);
    return isLinkedHere(accounts, address) && !waiting.some(({ categoryId }) => categoryId === id);
  }

  /**
   * Those of the missing that the last list did not have either. Right after its start, a desktop knows neither the
   * calendars of all its accounts nor the birthdays of all contacts: only the second list counts.
   */
  private surelyMissing(list: string, missing: readonly string[]): ReadonlySet<string> {
    const before = this.missing.get(list);
    this.missing.set(list, new Set(missing));
    return new Set(missing.filter(id => before?.has(id)));
  }
}

/** A calendar as lists have it. None while it cannot be opened: then it stays as it is. */
function listedCalendar({ id, name, color, state }: DeviceCalendar): ListedCalendar | [] {
  if (!state) return [];
  const { revision, isWritable } = state;
  return {
    href: id,
    displayName: name,
    ctag: revision,
    writable: isWritable,
    color: parseCalendarColor(color),
  };
}
