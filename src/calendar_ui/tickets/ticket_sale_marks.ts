/*
 * Turns the user's ticket settings into marks for the days of a month. The settings are read at
 * each call, so nothing here can go stale.
 */
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type DayMarkSource, type DayMarks, noMarks } from '../../month_grid/cell/day_marks.ts';
import { ticketSaleHint } from '../../month_grid/cell/ticket_sale_hint.ts';

/** Marks in the months, for users who want to see there when tickets go on sale. */
export class TicketSaleMarks implements DayMarkSource {
  constructor(private readonly settings: AppSettings) {}

  /**
   * Tells the months when to ask again, as their marks depend on the settings.
   */
  get changes(): Listenable {
    return this.settings.calendarDisplayRevision;
  }

  marksOf(day: DateTime): DayMarks {
    const { trainTicketCalendarEnabled, trainTicketOnlyHoliday, trainTicketPresaleDays } = this.settings;
    // Comes first, so that no hint is worked out while the marks are off.
    if (!trainTicketCalendarEnabled) return noMarks;
    const options = { onlyHolidays: trainTicketOnlyHoliday, presaleDays: trainTicketPresaleDays };
    // `ticketSaleHint` gives null for a day without a hint, for example an ordinary travel day
    // when only holidays are wanted. The mark is then undefined.
    return { ticketSale: ticketSaleHint(day, options) ?? undefined };
  }
}
