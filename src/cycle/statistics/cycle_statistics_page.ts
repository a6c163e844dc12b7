import { tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { BusyGuard } from '../page/busy_guard.ts';
import { cycleStatistics } from '../rules/cycle_statistics.ts';
import { summarizeFeelings } from '../rules/feelings_summary.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';

interface CycleStatisticsInput {
  readonly services: Services;
}

/** How many rows are added to the list of periods at a time. */
const rowsAtOnce = 20;

/** The state of 记录与统计. It is made once the records are loaded. */
export class CycleStatisticsState extends ViewState<CycleStatisticsInput> {
  readonly guard = new BusyGuard(this.props.services);
  readonly cycles = this.props.services.get(cycleManagerKey);
  /** The figures, worked out once for each change, and not each time something is drawn. */
  figures = this.read();
  /** Whether the chart shows how long periods lasted, and not how long cycles did. One period has no cycle yet. */
  showPeriodLengths = this.cycles.periods.length < 2 && this.figures.periodLengths.length > 0;
  visibleHistoryRows = rowsAtOnce;

  override start(): void {
    const refresh = () =>
      this.update(() => {
        this.figures = this.read();
      });
    this.listen(this.cycles.revision, refresh);
    this.listen(this.props.services.get(tickerKey).days, refresh);
    refresh();
  }

  selectSeries(showPeriodLengths: boolean): void {
    this.update(() => {
      this.showPeriodLengths = showPeriodLengths;
    });
  }

  showMore(): void {
    this.update(() => {
      this.visibleHistoryRows += rowsAtOnce;
    });
  }

  private read() {
    const { periods, dayRecords, today } = this.cycles;
    return {
      ...cycleStatistics(periods),
      daysWithFeelings: dayRecords.filter(({ hasContent }) => hasContent).length,
      feelings: summarizeFeelings(dayRecords, today),
    };
  }
}
