/*
 * Takes view states through being shown and hidden without React: `attach` brings one into sight,
 * and the function it returns takes it out again.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { ViewState } from './view_state.ts';

const clock = new ManualClock(0);
const source = new ValueNotifier('first');

class SampleState extends ViewState {
  text = '';
  isHintShown = false;

  override start(): void {
    // Listens and then reads, since the source may have changed while nothing listened.
    this.listen(source, () => this.read());
    this.read();
  }

  read(): void {
    this.update(() => {
      this.text = source.value;
    });
  }

  showHint(): void {
    this.isHintShown = true;
    this.after(clock, 1_000, () => {
      this.isHintShown = false;
    });
  }
}

test('a hidden view rests, ends what it had begun and is up to date when it is shown again', () => {
  const drawn: string[] = [];
  const state = new SampleState({});
  const show = () => state.attach(() => drawn.push(state.text));
  let hide = show();
  source.value = 'second';
  state.showHint();
  expect([drawn, state.isHintShown]).toEqual([['first', 'second'], true]);

  hide();
  source.value = 'third';
  // Hiding runs the waiting end of the hint at once, though the clock has not moved, and 'third'
  // goes unread because the listener is gone.
  expect([state.text, state.isHintShown, source.hasListeners]).toEqual(['second', false, false]);

  hide = show();
  // `attach` first draws the outdated 'second', then `start` reads 'third', so the last drawing is
  // the one to compare.
  expect(drawn.at(-1)).toBe('third');
  state.showHint();
  clock.advance(1_000);
  expect(state.isHintShown).toBe(false);
  hide();
  expect(state.isGone).toBe(false);
});

test('a view is drawn again even if it has only read what changed while it was hidden', () => {
  let count = 0;
  const state = new (class extends ViewState {})({});
  const show = () => state.attach(() => count++);
  show()();
  expect(count).toBe(0);
  // Shows and hides at once. The hiding before marked the state as outdated, hence one drawing
  // now.
  show()();
  expect(count).toBe(1);
});
