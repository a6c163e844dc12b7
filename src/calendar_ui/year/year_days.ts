/*
 * Supplies the days of one year with settings, labels and marks. The marks are looked up for the
 * whole year when first read and kept in one map, which the days then share. A refresh or a stop
 * drops that map, and the next read builds it again.
 */
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { MarkedDays } from '../../events/range/marked_days.ts';
import { ShownDaysState } from '../day/shown_days.ts';

interface YearDaysInput {
  readonly services: Services;
  readonly year: number;
  readonly filter: AgendaFilter;
}

const nothing: MarkedDays = new Map();

/** What large months say on the days of a year. */
export class YearDaysState extends ShownDaysState<YearDaysInput> {
  readonly settings = this.props.services.get(appSettingsKey);
  readonly labels = this.props.services.get(dayLabelsKey);
  private knownMarks: MarkedDays | null = null;

  override start(): void {
    super.start();
    // New labels call for an update only; the known marks stay, as they come from the agenda
    // items.
    this.listen(this.labels.changes, () => this.update());
  }

  override stop(): void {
    super.stop();
    this.knownMarks = null;
  }

  /** The days with items. None while lunar days are shown, which have their place. */
  get marks(): MarkedDays {
    if (this.settings.yearViewShowLunar) return nothing;
    const { services, filter } = this.props;
    const { first, last } = this.shownDays;
    // An empty map counts as known too, so a year without items is not looked up again.
    this.knownMarks ??= services.get(agendaItemsKey).markedDays(first, last, filter);
    return this.knownMarks;
  }

  protected override get shownDays() {
    const { year } = this.props;
    return { first: DateTime.wall(year), last: DateTime.wall(year, 12, 31) };
  }

  protected override refresh(): void {
    // Dropped before the base class refreshes, so nothing it sets off can read the old marks.
    this.knownMarks = null;
    super.refresh();
  }
}
