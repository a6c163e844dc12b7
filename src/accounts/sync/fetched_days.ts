import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { Preferences } from '../../platform/preferences.ts';

const preference = 'outside_calendars_fetched';

/** Notes on which day an account, or a calendar, was last in step: whoever plans by it wants to know. */
export class FetchedDays {
  constructor(
    private readonly preferences: Pick<Preferences, 'getString' | 'write'>,
    private readonly clock: Clock,
  ) {}

  find(id: string): DateTime | null {
    return readDate(this.times[id])?.date ?? null;
  }

  /** Whether the account was last in step more than a day ago. */
  isLongAgo(id: string): boolean {
    const time = readDate(this.times[id]);
    return time !== null && this.clock.now.since(time) > durationOf({ hours: 24 });
  }

  /** Notes that all was fetched now. The fetch counts also where that cannot be stored. */
  async note(id: string): Promise<void> {
    // The time is noted to the hour, which spares most writes.
    const hour = this.clock.now.with({ minute: 0, second: 0, millisecond: 0, microsecond: 0 }).toIso();
    const { times } = this;
    if (times[id] === hour) return;
    const changed = JSON.stringify({ ...times, [id]: hour });
    await this.preferences
      .write({ [preference]: changed })
      .catch(error => console.error('[FetchedDays]', error));
  }

  private get times(): JsonObject {
    return decodeJsonObject(this.preferences.getString(preference)) ?? {};
  }
}
