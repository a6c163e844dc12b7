import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { dayAfterKey, type PressedKey } from '../day_keys.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

interface CompactMonthCalendarInput {
  readonly services: Services;
  /** Any day of the month that is to be shown. */
  readonly displayMonth: DateTime;
  /** The days that are marked. Their month is shown when none of them lies in `displayMonth`. */
  readonly initialSelection: readonly DateTime[] | undefined;
  readonly onSelectionChange: ((days: readonly DateTime[]) => void) | undefined;
  /** Whether one day is always chosen, so that the keys choose too. */
  readonly choosesDay: boolean;
}

/** Which month a small calendar shows, and which of its days are marked as chosen. */
export class CompactMonthCalendarState extends ViewState<CompactMonthCalendarInput> {
  /** The days that are marked as chosen, in order. */
  selection: readonly DateTime[] = sorted(this.props.initialSelection);
  monthIndex = monthIndexOf(this.selection, this.props.displayMonth);
  /** The day that has to get the focus, since the keyboard or a press has moved it there. */
  focusedDay: DateTime | null = null;
  readonly labels = this.props.services.get(dayLabelsKey);
  readonly settings = this.props.services.get(appSettingsKey);
  private readonly clock = this.props.services.get(deviceKey).clock;

  override start(): void {
    this.listen(this.labels.changes, () => this.update());
    this.listen(this.props.services.get(tickerKey).days, () => this.update());
  }

  override propsChanged(previous: CompactMonthCalendarInput): void {
    const { displayMonth, initialSelection } = this.props;
    const selection = sorted(initialSelection);
    const monthIndex = monthIndexOf(selection, displayMonth);
    // After a day was chosen in the week that is marked, the whole week is to be marked again.
    const hasMoved = initialSelection !== undefined && !displayMonth.isSameDay(previous.displayMonth);
    if (hasMoved || !isSameSelection(selection, sorted(previous.initialSelection))) {
      this.update(() => {
        this.selection = selection;
      });
      this.showMonth(monthIndex);
    } else if (selection.length === 0 && monthIndex !== monthIndexSince1900(previous.displayMonth)) {
      this.showMonth(monthIndex);
    }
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

  /** The day that the Tab key finds. */
  get tabStop(): DateTime {
    const days = [this.focusedDay, this.selection[0], this.today];
    return days.find(day => day && monthIndexSince1900(day) === this.monthIndex) ?? this.month;
  }

  isSelected(day: DateTime): boolean {
    return this.selection.some(selected => selected.isSameDay(day));
  }

  showMonth(index: number): void {
    this.update(() => {
      this.monthIndex = index;
    });
  }

  /** Turns to the next month with 1, to the one before with -1. */
  turn(step: 1 | -1): void {
    this.showMonth(this.monthIndex + step);
    console.info(`Current Date: ${this.month}`);
  }

  choose(day: DateTime): void {
    this.selection = [day];
    this.moveFocusTo(day);
    this.props.onSelectionChange?.(this.selection);
  }

  /** Takes a key. True when it leads to another day. */
  pressKey(pressed: PressedKey): boolean {
    const day = dayAfterKey(this.tabStop, pressed, this.settings.weekStart);
    if (day && this.props.choosesDay) this.choose(day);
    else if (day) this.moveFocusTo(day);
    return day !== null;
  }

  /** Gives a day the focus, which may lie in another month. */
  private moveFocusTo(day: DateTime): void {
    this.update(() => {
      this.focusedDay = day;
      this.monthIndex = monthIndexSince1900(day);
    });
  }
}

function monthIndexOf(selection: readonly DateTime[], displayMonth: DateTime): number {
  const isHere = ({ year, month }: DateTime) => year === displayMonth.year && month === displayMonth.month;
  return monthIndexSince1900(selection.some(isHere) ? displayMonth : (selection[0] ?? displayMonth));
}

function sorted(days: readonly DateTime[] = []): readonly DateTime[] {
  return [...days].sort((a, b) => a.compareTo(b));
}

function isSameSelection(a: readonly DateTime[], b: readonly DateTime[]): boolean {
  return a.length === b.length && a.every((day, index) => b[index]?.isSameDay(day));
}
