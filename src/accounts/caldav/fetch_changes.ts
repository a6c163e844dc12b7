import { inTurns, nextTurn } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { daysAfterStart, mayShow } from '../../events/range/occurrences.ts';
import { IcsParseException, parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { parseIcsTextInBackground } from '../../exchange/ics/read/read_in_background.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { dayMonthsLater } from '../../month_grid/day_keys.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { EventFiles, FileChanges } from '../sync/asked_files.ts';
import type { CalendarFile } from '../sync/merge_file.ts';
import { addressKey } from './addresses.ts';
import { isServerError } from './ask_server.ts';
import { type CalendarQuestion, requestEventData, requestEventList } from './event_requests.ts';
import type { DavResource } from './multistatus.ts';

export interface FetchedChanges extends FileChanges {
  /** False when something is still to be fetched. */
  readonly isComplete: boolean;
  /** How many files could not be read, or did not come. */
  readonly missing: number;
}

interface FetchOptions {
  readonly today: DateTime;
  readonly expander: RecurrenceExpander;
  /** Asks also for what is long past. */
  readonly isFull: boolean;
  /** Whether a file lies in another calendar, where somebody has put it. */
  readonly isElsewhere: (url: string) => boolean;
  readonly shouldStop: () => boolean;
}

/** So far the server is asked for events, before today and after it. */
const months = 3;
/** A server answers some hundred at once. */
const filesAtOnce = 100;
const filesPerTurn = 10;
/** A longer text is read by a worker, which takes a while to start. */
const longText = 50_000;

/** What has changed at the server since these events were stored. Fails where it does not list its events. */
export async function fetchChanges(
  asked: CalendarQuestion,
  stored: EventFiles,
  options: FetchOptions,
): Promise<FetchedChanges> {
  const { today } = options;
  const days = { first: dayMonthsLater(today, -months), last: dayMonthsLater(today, months) };
  const window = { start: startOf(days.first), end: startOf(days.last) };
  const { resources, isWhole } = await requestEventList(asked, window);
  const fetch = new ChangeFetch(asked, stored, options);
  await inTurns(resources, resource => fetch.list(resource));
  await fetch.checkUnlisted({ first: days.first.epochDay, last: days.last.epochDay }, isWhole);
  await fetch.readChanged();
  return fetch;
}

class ChangeFetch implements FetchedChanges {
  readonly files = new Map<string, CalendarFile>();
  readonly gone = new Set<string>();
  isComplete = true;
  missing = 0;
  private readonly listed = new Map<string, DavResource>();

  constructor(
    private readonly asked: CalendarQuestion,
    private readonly stored: EventFiles,
    private readonly options: FetchOptions,
  ) {}

  list(resource: DavResource): void {
    if (resource.status === 200) this.listed.set(this.keyOf(resource), resource);
  }

  /** What was not listed may be gone, or only lie outside the days that the server was asked about. */
  async checkUnlisted(days: DaySpan, isWhole: boolean): Promise<void> {
    const { isFull, isElsewhere, expander } = this.options;
    for (const key of this.stored.keys()) if (isElsewhere(key)) this.gone.add(key);
    const fromThen = { first: days.first, last: Number.POSITIVE_INFINITY };
    const unlisted = [...this.stored].filter(
      ([key, events]) =>
        !this.listed.has(key) &&
        !this.gone.has(key) &&
        (isFull || events.some(event => mayShow(event, fromThen))),
    );
    // The clocks of some zone are a day ahead or behind.
    const within = { first: days.first + 2, last: days.last - 2 };
    await this.inGroups(unlisted, async some => {
      const hrefs = some.map(([, [event]]) => stripComponentMarker(event?.remoteId ?? ''));
      const answers = await requestEventData(this.asked, hrefs, { withText: false });
      const missing = new Set(
        answers.filter(({ status }) => status === 404 || status === 410).map(this.keyOf),
      );
      for (const answer of answers) if (answer.text('getetag') !== '') this.list(answer);
      for (const [key, events] of some) {
        if (this.listed.has(key)) continue;
        // Some servers say nothing of what they do not have.
        const isExpected =
          isWhole && events.some(event => daysAfterStart(event, within, expander).length > 0);
        if (missing.has(key) || isExpected) this.gone.add(key);
      }
    });
  }

  async readChanged(): Promise<void> {
    const changed = [...this.listed].filter(([key, resource]) => {
      const etag = resource.text('getetag');
      const events = this.stored.get(key);
      return etag === '' || !events || events.some(event => event.etag !== etag);
    });
    await this.inGroups(changed, async some => {
      const hrefs = some.map(([, { href }]) => href);
      this.missing += some.length;
      let count = 0;
      for (const resource of await requestEventData(this.asked, hrefs, { withText: true })) {
        await this.read(resource);
        if (++count % filesPerTurn === 0) await nextTurn();
      }
    });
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
      this.files.set(key, { href: listed.href, etag, events });
    } catch (error) {
      if (!(error instanceof IcsParseException)) throw error;
    }
  }

  /** What fails costs the rest of its step, which the next run fetches. */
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

/** Local dates count as those of UTC. */
function startOf(day: DateTime): string {
  return `${compactDateKey(day)}T000000Z`;
}
