import { inTurns, nextTurn } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { IcsParseException, parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { parseIcsTextInBackground } from '../../exchange/ics/read/read_in_background.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { dayMonthsLater } from '../../month_grid/day_keys.ts';
import { type EventsByFamily, type FetchedEvents, mayGoOn } from '../sync/asked_events.ts';
import { eventsOfFile } from '../sync/file_events.ts';
import { addressKey } from './addresses.ts';
import { isServerError } from './ask_server.ts';
import {
  type CalendarQuestion,
  requestEventData,
  requestEventList,
  requestEventsOfDays,
  type TimeWindow,
} from './event_requests.ts';
import type { DavResource } from './multistatus.ts';

export interface FetchedChanges extends FetchedEvents {
  /** Whether nothing is left to be fetched. */
  readonly isComplete: boolean;
  /** How many files could not be read, or did not come. */
  readonly missing: number;
}

interface FetchOptions {
  readonly today: DateTime;
  /** Whether to read again also what goes on though its file stays the same. */
  readonly isFull: boolean;
  /** Whether a file lies in another calendar, where somebody has put it. */
  readonly isElsewhere: (url: string) => boolean;
  /** Takes what has come so far, where much is still to come. */
  readonly store: (changes: FetchedEvents) => Promise<unknown>;
  readonly shouldStop: () => boolean;
}

/** Events farther from today than so many months come after the rest. */
const nearMonths = 3;
/** How many files are asked for at once: a server answers some hundred. */
const filesAtOnce = 100;
const filesPerTurn = 10;
/** A longer text is read by a worker, which takes a while to start. */
const longText = 50_000;

/** What has changed at the server since these events were stored. Fails where it does not list its events. */
export async function fetchChanges(
  asked: CalendarQuestion,
  stored: EventsByFamily,
  options: FetchOptions,
): Promise<FetchedChanges> {
  const { resources, isWhole } = await requestEventList(asked, nearDays(options.today));
  const fetch = new ChangeFetch(asked, stored, options);
  await inTurns(resources, resource => fetch.list(resource));
  await fetch.checkUnlisted(isWhole);
  await fetch.readChanged();
  return fetch;
}

class ChangeFetch implements FetchedChanges {
  readonly found = new Map<string, readonly CalendarEvent[]>();
  readonly gone = new Set<string>();
  isComplete = true;
  missing = 0;
  private readonly listed = new Map<string, DavResource>();

  constructor(
    private readonly asked: CalendarQuestion,
    private readonly stored: EventsByFamily,
    private readonly options: FetchOptions,
  ) {}

  list(resource: DavResource): void {
    if (resource.status === 200) this.listed.set(this.keyOf(resource), resource);
  }

  /** Asks for stored events that were not listed: they may be gone, or the server has listed only a part. */
  async checkUnlisted(isWhole: boolean): Promise<void> {
    for (const key of this.stored.keys()) if (this.options.isElsewhere(key)) this.gone.add(key);
    const unlisted = [...this.stored].filter(([key]) => !this.listed.has(key) && !this.gone.has(key));
    await this.inGroups(unlisted, async some => {
      const hrefs = some.map(([, [event]]) => stripComponentMarker(event?.remoteId ?? ''));
      const answers = await requestEventData(this.asked, hrefs, { withText: false });
      const missing = new Set(
        answers.filter(({ status }) => status === 404 || status === 410).map(this.keyOf),
      );
      for (const answer of answers) if (answer.text('getetag') !== '') this.list(answer);
      for (const [key] of some) {
        // Some servers leave out what they do not have.
        if (!this.listed.has(key) && (isWhole || missing.has(key))) this.gone.add(key);
      }
    });
  }

  async readChanged(): Promise<void> {
    const { today, isFull } = this.options;
    const changed = [...this.listed].filter(([key, resource]) => {
      const etag = resource.text('getetag');
      const events = this.stored.get(key);
      const isSame = etag !== '' && events?.every(event => event.etag === etag);
      return !isSame || (isFull && mayGoOn(events, today));
    });
    await this.inGroups(await this.nearestFirst(changed), async some => {
      await this.storePage();
      const hrefs = some.map(([, { href }]) => href);
      this.missing += some.length;
      let count = 0;
      for (const resource of await requestEventData(this.asked, hrefs, { withText: true })) {
        await this.read(resource);
        if (++count % filesPerTurn === 0) await nextTurn();
      }
    });
  }

  /** The same files with those around today first: whoever links a calendar of many years looks at these weeks. */
  private async nearestFirst<T>(files: readonly (readonly [string, T])[]) {
    if (files.length <= filesAtOnce) return files;
    const near = new Set<string>();
    await this.inGroups([nearDays(this.options.today)], async ([days]) => {
      const { resources } = days ? await requestEventsOfDays(this.asked, days) : { resources: [] };
      for (const resource of resources) near.add(this.keyOf(resource));
    });
    return [...files.filter(([key]) => near.has(key)), ...files.filter(([key]) => !near.has(key))];
  }

  private async storePage(): Promise<void> {
    if (this.found.size === 0) return;
    await this.options.store(this);
    this.found.clear();
    this.gone.clear();
  }

  private async read(resource: DavResource): Promise<void> {
    const key = this.keyOf(resource);
    const text = resource.text('calendar-data');
    const listed = this.listed.get(key);
    if (text === '' || !listed) return;
    try {
      const read = text.length > longText ? parseIcsTextInBackground : parseIcsText;
      const { events, isWhole } = await read(text, { keepsUntitled: true });
      if (!isWhole) return;
      this.missing--;
      // What cannot be read stays as it was.
      if (events.length === 0 && !/^STATUS:CANCELLED/im.test(text)) return;
      const etag = resource.text('getetag') || listed.text('getetag');
      this.found.set(key, eventsOfFile({ href: listed.href, etag, events }, this.stored.get(key)));
    } catch (error) {
      if (!(error instanceof IcsParseException)) throw error;
    }
  }

  /** Works on some hundred items at a time. What fails costs the rest of its step, which the next run fetches. */
  private async inGroups<T>(items: readonly T[], work: (some: readonly T[]) => Promise<void>): Promise<void> {
    try {
      for (let at = 0; at < items.length && !this.options.shouldStop(); at += filesAtOnce) {
        await work(items.slice(at, at + filesAtOnce));
      }
    } catch (error) {
      if (!isServerError(error)) throw error;
      console.warn(`requestEventData: ${error}`);
      this.isComplete = false;
    }
  }

  private readonly keyOf = ({ url }: DavResource) => addressKey(url, this.asked.address);
}

function nearDays(today: DateTime): TimeWindow {
  const [start = '', end = ''] = [-nearMonths, nearMonths].map(
    months => `${compactDateKey(dayMonthsLater(today, months))}T000000Z`,
  );
  return { start, end };
}
