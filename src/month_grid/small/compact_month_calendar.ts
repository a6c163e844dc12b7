import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

interface CompactMonthCalendarInput {
  readonly services: Services;
  /** Any day of the month. */
  readonly displayMonth: DateTime;
  /** Decides on the month when it is not empty. */
  readonly initialSelection: readonly DateTime[] | undefined;
  readonly onSelectionChanged: ((days: readonly DateTime[]) => void) | undefined;
}

/** Which month a small calendar shows, and which of its days are marked as chosen. */
export class CompactMonthCalendarState extends ViewState<CompactMonthCalendarInput> {
  /** In order. */
  selection: readonly DateTime[] = sorted(this.props.initialSelection);
  monthIndex = monthIndexSince1900(this.selection[0] ?? this.props.displayMonth);
  private readonly settings = this.props.services.get(appSettingsKey);
  readonly labels = this.props.services.get(dayLabelsKey);
  private readonly clock = this.props.services.get(deviceKey).clock;

  override start(): void {
    this.listen(this.labels.changes, () => this.update());
    this.listen(this.props.services.get(tickerKey).days, () => this.update());
  }

  override propsChanged(previous: CompactMonthCalendarInput): void {
    const selection = sorted(this.props.initialSelection);
    if (!isSameSelection(selection, sorted(previous.initialSelection))) {
      this.update(() => {
        this.selection = selection;
      });
      if (selection[0]) this.showMonth(monthIndexSince1900(selection[0]));
    }
    const monthIndex = monthIndexSince1900(this.props.displayMonth);
    const hasMoved = monthIndex !== monthIndexSince1900(previous.displayMonth);
    if (hasMoved && selection.length === 0) this.showMonth(monthIndex);
  }

  get month(): DateTime {
    return firstOfMonthSince1900(this.monthIndex);
  }

  get today(): DateTime {
    return this.clock.today;
  }

  get hasRoundDays(): boolean {
    return this.settings.daySelectionShape === 'circle';
  }

  isSelected(day: DateTime): boolean {
    return this.selection.some(selected => selected.isSameDay(day));
  }

  showMonth(index: number): void {
    this.update(() => {
      this.monthIndex = index;
    });
  }

  /** 1 for the next month, -1 for the one before. */
  turn(step: 1 | -1): void {
    this.showMonth(this.monthIndex + step);
    console.info(`Current Date: ${this.month}`);
  }

  choose(day: DateTime): void {
    this.update(() => {
      this.selection = [day];
      this.monthIndex = monthIndexSince1900(day);
    });
    this.props.onSelectionChanged?.(this.selection);
  }
}

function sorted(days: readonly DateTime[] = []): readonly DateTime[] {
  return [...days].sort((a, b) => a.compareTo(b));
}

function isSameSelection(a: readonly DateTime[], b: readonly DateTime[]): boolean {
  return a.length === b.length && a.every((day, index) => b[index]?.isSameDay(day));
}
