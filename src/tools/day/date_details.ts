import { dayChangesKey } from '../../events/store/day_changes.ts';
import { AlmanacDetailState } from '../almanac/almanac_detail.ts';
import { type DayInfo, dayInfoFor } from './day_info.ts';

/** Which day is told about, and what there is to say of it now. */
export class DateDetailsState extends AlmanacDetailState {
  override start(): void {
    super.start();
    const changes = this.props.services.get(dayChangesKey);
    this.listen(changes.ofDays(this.dayAt(0), this.dayAt(this.dayCount - 1)), () => this.update());
  }

  infoAt(index: number): DayInfo {
    return dayInfoFor(this.props.services, this.dayAt(index));
  }
}
