/*
 * Holds what is entered for one kind of shift and turns it into a ShiftKind. The fields start from
 * the given kind, or from a new one, and the setters change them through update. finish checks the
 * name and copies the values onto the kind it began with, so its id and its place in the cycle
 * survive. The result goes back to the caller, and no plan is touched here.
 */
import { ClockTime } from '../../../base/time/clock_time.ts';
import type { Color } from '../../../ui_common/look/color.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import { noShiftColor, ShiftKind } from '../plan/shift_kind.ts';

export const shiftColors: readonly Color[] = [
  0xffef4444, 0xfff97316, 0xfff59e0b, 0xff22c55e, 0xff14b8a6, 0xff06b6d4, 0xff3b82f6, 0xff6366f1, 0xff8b5cf6,
  0xffec4899, 0xff64748b, 0xff10b981,
];
const firstColor = 0xffef4444;
const usualHours = 8;

interface ShiftTimes {
  readonly start: ClockTime;
  readonly end: ClockTime;
}

/** The form of one kind of shift. */
export class ShiftKindEditorState extends ViewState<{ readonly kind: ShiftKind | null }> {
  /**
   * Must stay above the fields below, which read it while the object is being built.
   */
  private readonly kind = this.props.kind ?? new ShiftKind({});
  skip = this.kind.skip;
  name = this.kind.skip ? '' : this.kind.name;
  /**
   * Uses || and not ??, so that a colour of 0 also gives way to the first colour.
   */
  color = (this.props.kind && this.kind.color) || firstColor;
  /** Start and end of the shift: both or none. */
  times = timesOf(this.kind);
  nameError = '';

  setSkip(skip: boolean): void {
    this.update(() => {
      this.skip = skip;
      this.nameError = '';
    });
  }

  setName(name: string): void {
    this.update(() => {
      this.name = name;
      this.nameError = '';
    });
  }

  setColor(color: Color): void {
    this.update(() => {
      this.color = color;
    });
  }

  /** Sets the start. The first one brings an end along. */
  setStart(start: ClockTime): void {
    // Later starts leave the end alone: a first start at 9:00 brings 17:00 along, and moving it to
    // 10:00 keeps 17:00.
    this.setTimes({ start, end: this.times?.end ?? hoursAfter(start, usualHours) });
  }

  setEnd(end: ClockTime): void {
    this.setTimes({ start: this.times?.start ?? hoursAfter(end, -usualHours), end });
  }

  setTimes(times: ShiftTimes | null): void {
    this.update(() => {
      this.times = times;
    });
  }

  /** The kind as the form has it. Null while something is missing, which the form then says. */
  finish(): ShiftKind | null {
    const { skip, color, times } = this;
    const { start, end } = times ?? { start: null, end: null };
    const name = this.name.trim();
    // Comes before the check of the name, because a rest needs none: name and colour are fixed,
    // whatever was entered.
    if (skip) return this.kind.copyWith({ skip, name: '跳过', color: noShiftColor });
    if (name !== '') return this.kind.copyWith({ skip, name, color, start, end });
    this.update(() => {
      this.nameError = '请输入班次名称';
    });
    return null;
  }
}

function timesOf({ start, end }: ShiftKind): ShiftTimes | null {
  // Gives null when either one is missing. Midnight still counts as a time, since a ClockTime is
  // an object and so never falsy.
  return start && end && { start, end };
}

function hoursAfter({ hour, minute }: ClockTime, hours: number): ClockTime {
  // Adding 24 keeps the remainder from going below zero: 6 - 8 + 24 is 22. Past midnight, 22 + 8 +
  // 24 is 54, which leaves 6.
  return new ClockTime((hour + hours + 24) % 24, minute);
}
