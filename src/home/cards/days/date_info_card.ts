/*
 * Holds what a one-day card says and measures for its date. The day's names are kept in a field
 * and read again on refresh, while the progress is worked out anew on each call from the moment
 * given and the settings of that time. Both settings services are listened to, so a change in
 * either leads to an update.
 */
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { ShownDaysState } from '../../../calendar_ui/day/shown_days.ts';
import { type DayNames, dayNamesFor } from '../../../tools/day/day_names.ts';
import { lifeSettingsKey } from '../../../tools/progress/life_settings.ts';
import { featuredKindOf } from '../../../tools/progress/progress_kinds.ts';
import { type CountedProgress, sideDateProgress } from '../../../tools/progress/side_date_progress.ts';

interface DateInfoCardInput {
  readonly services: Services;
  readonly date: DateTime;
}

/** State of 日期信息: what there is to say of a day beside its ring. */
export class DateInfoCardState extends ShownDaysState<DateInfoCardInput> {
  /**
   * Runs after the base constructor, which must have set props by then.
   */
  names = this.readNames();

  override start(): void {
    super.start();
    const { services } = this.props;
    this.listen(services.get(appSettingsKey).settingsChanges, () => this.update());
    this.listen(services.get(lifeSettingsKey).lifeSettingsChanged, () => this.update());
  }

  /** How far the period has run that the user wants to see first. */
  progressAt(now: DateTime): CountedProgress {
    const { services, date } = this.props;
    const { dateCardPriorityProgress, weekStart } = services.get(appSettingsKey);
    const birthday = services.get(lifeSettingsKey).loadUserBirthday();
    return sideDateProgress(date, {
      now,
      weekStart,
      kind: featuredKindOf(dateCardPriorityProgress),
      birthday,
    });
  }

  /**
   * One day given as a range: both ends are the same date, and both count.
   */
  protected override get shownDays() {
    const { date } = this.props;
    return { first: date, last: date };
  }

  protected override refresh(): void {
    // Comes before super.refresh(), so that whatever this sets off finds the names of the present
    // date.
    this.names = this.readNames();
    super.refresh();
  }

  private readNames(): DayNames {
    return dayNamesFor(this.props.services, this.props.date);
  }
}
