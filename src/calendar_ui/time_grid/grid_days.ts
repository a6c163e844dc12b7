import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { ShownDaysState } from '../day/shown_days.ts';

interface GridDaysInput {
  readonly services: Services;
  /** The first day as `epochDay`. */
  readonly first: number;
  readonly dayCount: number;
  readonly filter: AgendaFilter;
}

/** Some days of a grid with their items. */
export class GridDaysState extends ShownDaysState<GridDaysInput> {
  /** The items of the week around the days. All days of a week ask for the same range, so they share one answer. */
  get entries(): readonly ViewEntry[] {
    const { services, first, filter } = this.props;
    const week = firstDayOfWeek(DateTime.ofEpochDay(first), services.get(appSettingsKey).weekStart);
    return services.get(agendaItemsKey).viewEntriesOfRange(week, week.addDays(6), filter);
  }

  protected override get shownDays() {
    const { first, dayCount } = this.props;
    return { first: DateTime.ofEpochDay(first), last: DateTime.ofEpochDay(first + dayCount - 1) };
  }
}
