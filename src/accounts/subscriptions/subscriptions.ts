import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { inTurns, nextTurn } from '../../base/async/in_turns.ts';
import { unescapeIcsText } from '../../calendar_core/ics/values.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import {
  type CalendarAccountManager,
  calendarAccountManagerKey,
} from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import {
  type CalendarSubscriptions,
  type FetchedCalendar,
  SubscriptionError,
} from '../../events/calendars/calendar_subscriptions.ts';
import { defaultReminders } from '../../events/operations/default_reminders.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { decodeIcsBytes } from '../../exchange/ics/read/decode_ics.ts';
import { IcsParseException } from '../../exchange/ics/read/read_ics.ts';
import { parseIcsBytesInBackground } from '../../exchange/ics/read/read_in_background.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import type { OutsideClient, SyncRun } from '../sync/outside_client.ts';
import { downloadIcs, IcsDownloadError } from './download_ics.ts';
import { mergeFeed } from './merge_feed.ts';

/** Calendars that follow what somebody publishes at an address. */
export class Subscriptions implements CalendarSubscriptions, OutsideClient {
  private readonly calendars: CalendarAccountManager;

  constructor(private readonly services: Services) {
    this.calendars = services.get(calendarAccountManagerKey);
  }

  async fetchEvents(url: string, categoryId: string): Promise<FetchedCalendar> {
    const { bytes, charset } = await downloadIcs(this.services.get(deviceKey), url);
    try {
      const calendar = await parseIcsBytesInBackground(bytes, { categoryId, charset });
      return { ...calendar, name: nameIn(bytes, charset) };
    } catch (error) {
      throw error instanceof IcsParseException ? new SubscriptionError(error.message) : error;
    }
  }

  async replaceEvents(category: CalendarCategory, fetched: FetchedCalendar): Promise<void> {
    const account = this.calendars.findAccount(category.accountId);
    const sync = this.services.get(accountSyncKey);
    await this.apply(category, fetched, () => !account || sync.shouldSkipEventApply(category, account, {}));
    // The calendar takes a frame to draw thousands of events, and so does whoever closes the form now.
    await nextTurn();
  }

  async pullEvents(
    category: CalendarCategory,
    _: CalendarAccount,
    { shouldStop }: SyncRun,
  ): Promise<boolean> {
    const { id, calendarUrl } = category;
    if (calendarUrl.trim() === '') {
      console.warn(`订阅日历缺少 URL，跳过同步`);
      return false;
    }
    return this.apply(category, await this.fetchEvents(calendarUrl, id), shouldStop);
  }

  /** Whether only the user can mend it, as with an address that is gone, or leads to a page for signing in. */
  isRefusal(error: unknown): error is SubscriptionError {
    return error instanceof SubscriptionError && !(error instanceof IcsDownloadError && error.mayPass);
  }

  describeError(error: unknown): string | null {
    return this.isRefusal(error) ? error.message : null;
  }

  /** Stores what was fetched. False when nobody wants it any more, or when a part is missing. */
  private apply(
    { id, accountId, calendarUrl }: CalendarCategory,
    fetched: FetchedCalendar,
    shouldStop: () => boolean,
  ): Promise<boolean> {
    const events = this.services.get(eventManagerKey);
    const settings = this.services.get(appSettingsKey);
    const findCalendar = () => this.calendars.findCalendarCategory(id, accountId);
    return events.change(async edit => {
      const category = findCalendar();
      if (!category) return false;
      const { saved, deletedIds } = await mergeFeed(category, events.eventsOfCategory(id), fetched, allDay =>
        defaultReminders(settings, allDay),
      );
      // The user may have given the calendar another address meanwhile.
      if (shouldStop() || findCalendar()?.calendarUrl !== calendarUrl) return false;
      await inTurns(saved, event => edit.addEvent(event, { sync: false }));
      for (const eventId of deletedIds) edit.deleteEvent(eventId, { sync: false });
      return fetched.isWhole;
    });
  }
}

/** The name of a feed, which stands before the first event. Empty where there is none. */
function nameIn(bytes: Uint8Array, charset: string | null): string {
  const head = bytes.subarray(0, 4_000);
  // Half a character would be taken for another encoding.
  const lines = decodeIcsBytes(head.subarray(0, head.lastIndexOf(10) + 1), charset).replace(
    /\r?\n[ \t]/g,
    '',
  );
  const [, name = ''] = /^X-WR-CALNAME(?:;[^:]*)?:(.*)$/im.exec(lines) ?? [];
  return unescapeIcsText(name).trim();
}
