import { ClockTime } from '../../../base/time/clock_time.ts';
import { ViewState } from '../../state/view_state.ts';

export type TimePart = 'hour' | 'minute';

interface TimeDialPickerInput {
  readonly initialTime: ClockTime;
}

const counts: Readonly<Record<TimePart, number>> = { hour: 24, minute: 60 };

/** Parts a typed text into the number, what stands between it and the next one, and all that follows. */
const typedNumbers: Readonly<Record<TimePart, RegExp>> = {
  hour: /^\D*(2[0-3]|[01]?\d)(\D*)(.*)$/,
  minute: /^\D*([0-5]?\d)(\D*)(.*)$/,
};

/**
 * Presses nearer to the middle than this mean the inner ring, where the hours after noon and midnight stand. The rim is
 * at 1.
 */
const innerRing = 0.7;

/** A time of day. The dial shows its hour or its minute, and both can be typed. */
export class TimeDialPickerState extends ViewState<TimeDialPickerInput> {
  part: TimePart = 'hour';
  /** The text in the field of that part, as long as more digits may follow. */
  typed: string | null = null;
  /** Rises when the keyboard has to go on in the field of the part. */
  focusMoves = 0;
  private time: Readonly<Record<TimePart, number>> = this.props.initialTime;

  get value(): ClockTime {
    return new ClockTime(this.time.hour, this.time.minute);
  }

  /** What the dial shows. */
  get number(): number {
    return this.time[this.part];
  }

  numberOf(part: TimePart): number {
    return this.time[part];
  }

  textOf(part: TimePart): string {
    if (part === this.part && this.typed !== null) return this.typed;
    return String(this.time[part]).padStart(2, '0');
  }

  choosePart(part: TimePart): void {
    if (part === this.part) return;
    this.update(() => {
      this.part = part;
      this.typed = null;
    });
  }

  /** Turns the hand to a point of the dial: `x` to the right and `y` down from its middle, whose rim is at 1. */
  point(x: number, y: number): void {
    const turn = (Math.atan2(x, -y) / (2 * Math.PI) + 1) % 1;
    const hour = Math.round(turn * 12) % 12;
    const isInner = Math.hypot(x, y) < innerRing;
    // 12 stands on top of the outer ring, 0 on top of the inner one.
    const isLate = isInner !== (hour === 0);
    this.set(this.part === 'hour' ? hour + (isLate ? 12 : 0) : Math.round(turn * 60) % 60);
  }

  /** Called when the dial is let go: the hour is chosen, and the minute follows. */
  goOn(): void {
    this.choosePart('minute');
  }

  step(part: TimePart, step: 1 | -1): void {
    this.choosePart(part);
    this.set((this.number + step + counts[part]) % counts[part]);
    this.focusMoves += 1;
  }

  /** Takes a typed text, and goes on to the minutes by itself: 930 and 21点30 are typed without a look at the fields. */
  type(part: TimePart, text: string): void {
    const [, digits, separator = '', rest = ''] = typedNumbers[part].exec(text.normalize('NFKC')) ?? [];
    this.choosePart(part);
    if (digits === undefined) {
      this.hold(text === '' ? text : null);
      return;
    }
    this.set(Number(digits));
    const isFinished = separator + rest !== '' || digits.length === 2 || Number(digits) * 10 >= counts[part];
    if (!isFinished) {
      this.hold(text);
      return;
    }
    this.focusMoves += 1;
    if (part === 'hour') this.choosePart('minute');
    if (part === 'hour' && rest !== '') this.type('minute', rest);
  }

  /** Keeps a text that is no number yet: what an input method is still putting together, or an empty field. */
  hold(text: string | null): void {
    this.update(() => {
      this.typed = text;
    });
  }

  private set(number: number): void {
    this.update(() => {
      this.time = { ...this.time, [this.part]: number };
      this.typed = null;
    });
  }
}

/** Where a number stands on the dial, from its middle to the rim at 1. */
export function ringOf(part: TimePart, number: number): number {
  return part === 'hour' && (number === 0 || number > 12) ? 0.56 : 0.84;
}
