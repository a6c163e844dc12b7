import { FormatError } from '../../base/text/format_error.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { digitsOf } from '../../form_parts/typed_digits.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import type { CalculatorTabProps } from './date_difference_mode.ts';
import { lunarFullText } from './date_texts.ts';
import { DayBoundState } from './day_bound_state.ts';
import {
  type DateRestPolicy,
  dateRestPolicies,
  type ShiftAmounts,
  type ShiftResult,
  type ShiftUnit,
  shiftDate,
  shiftUnits,
} from './shift_date.ts';

interface ShiftInput {
  readonly start: DateTime;
  readonly backward: boolean;
  /** The amount as it was typed. */
  readonly singleAmount: string;
  readonly unit: ShiftUnit;
  readonly combined: boolean;
  readonly combinedAmounts: Readonly<Record<ShiftUnit, string>>;
  readonly byWorkdays: boolean;
  readonly policy: DateRestPolicy;
}

/** The units in the order in which they are written, the largest first. */
export const unitsBySize: readonly ShiftUnit[] = ['year', 'month', 'week', 'day'];

const noAmounts: ShiftAmounts = { year: 0, month: 0, week: 0, day: 0 };

/** State of 日期推算: the day that lies so many days, weeks, months or years from another one. */
export class DateShiftMode extends DayBoundState<CalculatorTabProps> {
  input: ShiftInput = {
    start: this.today,
    backward: false,
    singleAmount: '1',
    unit: 'day',
    combined: false,
    combinedAmounts: { year: '0', month: '0', week: '0', day: '0' },
    byWorkdays: false,
    policy: 'keep',
  };
  /** The result; null without an amount, and after a failure. */
  result: ShiftResult | null = null;
  error = '';
  /** Whether the single amount was carried over into the combined ones. */
  private combinedSeeded = false;

  constructor(props: CalculatorTabProps) {
    super(props);
    this.recomputeShift();
  }

  override propsChanged(): void {
    this.update(() => this.recomputeShift());
  }

  change(changes: Partial<ShiftInput>): void {
    this.isUsed = true;
    this.update(() => {
      this.input = { ...this.input, ...changes };
      this.recomputeShift();
    });
  }

  changeCombinedAmount(unit: ShiftUnit, amount: string): void {
    this.change({ combinedAmounts: { ...this.input.combinedAmounts, [unit]: amount } });
  }

  setCombined(combined: boolean): void {
    const { unit, singleAmount, combinedAmounts } = this.input;
    const isFirst = combined && !this.combinedSeeded;
    this.combinedSeeded ||= combined;
    this.change({
      combined,
      combinedAmounts: isFirst ? { ...combinedAmounts, [unit]: singleAmount || '0' } : combinedAmounts,
    });
  }

  continueFromResult(): void {
    if (this.result) this.change({ start: this.result.date });
  }

  /** Whether the user can choose to count workdays. Weeks, months and years are always those of the calendar. */
  get canCountWorkdays(): boolean {
    return this.input.combined || this.input.unit === 'day';
  }

  get distance(): number {
    return this.result ? Math.abs(this.result.date.daysSince(this.input.start)) : 0;
  }

  /** The question in words: 2025-01-31 往后 1年 2个月 3周 4个工作日 */
  get shiftDescription(): string {
    const { start, backward } = this.input;
    const { amounts } = this;
    const units = { ...shiftUnits, month: '个月', ...(this.countsWorkdays && { day: '个工作日' }) };
    const parts = unitsBySize.filter(unit => amounts[unit] > 0).map(unit => `${amounts[unit]}${units[unit]}`);
    return [start.formatDateKey(), backward ? '往前' : '往后', parts.join(' ') || '0天'].join(' ');
  }

  /** Notes about how the result came to differ from what was counted. */
  get shiftNotes(): readonly string[] {
    const { result, input } = this;
    if (!result) return [];
    const { monthEndClamped, movedOffRestDay, afterMonths, beforeRestDayMove } = result;
    const moved = `已${dateRestPolicies[input.policy]}`;
    return [
      ...(monthEndClamped ? [`已取月底 ${afterMonths.formatDateKey()}`] : []),
      ...(movedOffRestDay ? [`原结果 ${beforeRestDayMove.formatDateKey()}，${moved}`] : []),
    ];
  }

  copy(): Promise<void> {
    return copyTextWithToast(this.props.services, this.shiftCopyText(), this);
  }

  shiftCopyText(): string {
    const { result, input, props } = this;
    if (!result) return '';
    const { date } = result;
    return [
      this.shiftDescription,
      fullDayText(date),
      lunarFullText(date),
      `实际相隔 ${this.distance} 天（不计起始日）`,
      ...(date.isBefore(input.start) ? ['结果在起始日之前'] : []),
      ...(input.combined ? ['先合并年与月，再计算周和天；周按7个自然日计算'] : []),
      `遇休息日：${dateRestPolicies[input.policy]}`,
      `工作日规则：${props.rules.fullText}`,
      ...this.shiftNotes,
    ].join('\n');
  }

  protected override beginWith(start: DateTime): void {
    this.input = { ...this.input, start };
    this.recomputeShift();
  }

  private get countsWorkdays(): boolean {
    return this.canCountWorkdays && this.input.byWorkdays;
  }

  private get amounts(): ShiftAmounts {
    const { combined, combinedAmounts, unit, singleAmount } = this.input;
    if (!combined) return { ...noAmounts, [unit]: amountOf(singleAmount) };
    const { year, month, week, day } = combinedAmounts;
    return { year: amountOf(year), month: amountOf(month), week: amountOf(week), day: amountOf(day) };
  }

  private recomputeShift(): void {
    const { start, backward, policy, combined, singleAmount } = this.input;
    this.result = null;
    this.error = '';
    if (!combined && singleAmount === '') return;
    const { amounts, countsWorkdays: countDaysAsWorkdays } = this;
    try {
      this.result = shiftDate(this.props.rules, { start, backward, amounts, countDaysAsWorkdays, policy });
    } catch (error) {
      if (!(error instanceof FormatError)) throw error;
      this.error = error.message;
    }
  }
}

/** The number in a typed text. 0 for a text without one, such as one that an input method still works on. */
function amountOf(text: string): number {
  return Number(digitsOf(text));
}
