import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { AlmanacDetailState } from '../almanac/almanac_detail.ts';
import { type DateCardProgress, dateCardProgress } from '../progress/date_card_progress.ts';
import { lifeSettingsKey } from '../progress/life_settings.ts';
import { featuredKindOf } from '../progress/progress_kinds.ts';
import { type DayInfo, dayInfoFor } from './day_info.ts';

/** State of the page about a day: which day it is, and what there is to say of it now. */
export class DateDetailsState extends AlmanacDetailState {
  override start(): void {
    super.start();
    const { services } = this.props;
    const changes = services.get(dayChangesKey);
    this.listen(changes.ofDays(this.dayAt(0), this.dayAt(this.dayCount - 1)), () => this.update());
    this.listen(services.get(appSettingsKey).settingsChanges, () => this.update());
    this.listen(services.get(lifeSettingsKey).lifeSettingsChanged, () => this.update());
  }

  infoAt(index: number): DayInfo {
    return dayInfoFor(this.props.services, this.dayAt(index));
  }

  progressAt(index: number): DateCardProgress {
    const { services } = this.props;
    const { dateCardPriorityProgress, weekStart } = services.get(appSettingsKey);
    const featured = featuredKindOf(dateCardPriorityProgress);
    const life = services.get(lifeSettingsKey).loadLifeSettings();
    return dateCardProgress(this.dayAt(index), { now: this.now, weekStart, featured, life });
  }
}
