import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Preferences } from '../../platform/preferences.ts';

const preference = 'outside_calendars_fetched';

/** On which day an account, or a calendar, was last in step: whoever plans by it wants to know. */
export class FetchedDays {
  constructor(
    private readonly preferences: Pick<Preferences, 'getString' | 'write'>,
    private readonly clock: Clock,
  ) {}

  find(id: string): DateTime | null {
    return readDate(this.days[id]);
  }

  /** All that was fetched is there, also where this cannot be stored. */
  async note(id: string): Promise<void> {
    const today = this.clock.today.formatDateKey();
    const { days } = this;
    if (days[id] === today) return;
    const changed = JSON.stringify({ ...days, [id]: today });
    await this.preferences
      .write({ [preference]: changed })
      .catch(error => console.error('[FetchedDays]', error));
  }

  private get days(): JsonObject {
    return decodeJsonObject(this.preferences.getString(preference)) ?? {};
  }
}
