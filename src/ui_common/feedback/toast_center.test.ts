/*
 * Tests ToastCenter through its three slots, toast, overlayToast and spoken, with a clock that
 * moves only when told. Each test builds its own center, so times count from 0. What is checked is
 * how long a message stays, which message displaces which, when an action may still run, and when
 * words for a screen reader are held back.
 */
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ToastCenter, type ToastOptions } from './toast_center.ts';

function setUp() {
  const clock = new ManualClock(0);
  // An object rather than a string, so that a test can change the page after the center has been
  // built: currentPage reads it anew at each call.
  const place = { page: 'todos' };
  return { clock, place, toasts: new ToastCenter(clock, () => place.page) };
}

const run = vi.fn();
const undo = { label: '撤销', run };

// Use of the keyboard lengthens only messages with an action, and only up to a minimum: 3_000
// becomes 10_000, while 12_000 stays. The error without an action keeps its 2_800.
test.each<{ options: ToastOptions; byKeyboard?: boolean; expected: number }>([
  { options: { type: 'success' }, expected: 1_600 },
  { options: {}, expected: 2_200 },
  { options: { type: 'warning' }, expected: 2_800 },
  { options: { type: 'error' }, expected: 2_800 },
  { options: { type: 'error' }, byKeyboard: true, expected: 2_800 },
  { options: { action: undo }, expected: 6_000 },
  { options: { action: undo }, byKeyboard: true, expected: 10_000 },
  { options: { action: undo, milliseconds: 3_000 }, byKeyboard: true, expected: 10_000 },
  { options: { action: undo, milliseconds: 12_000 }, byKeyboard: true, expected: 12_000 },
])('a message with $options stays $expected ms', ({ options, byKeyboard = false, expected }) => {
  const { clock, toasts } = setUp();
  toasts.isKeyboardUsed = byKeyboard;
  toasts.showToast('已删除', options);
  clock.advance(expected - 1);
  expect(toasts.toast.value?.text).toBe('已删除');
  clock.advance(1);
  expect(toasts.toast.value).toBeNull();
});

test('a new message takes the place of the last and has its whole time', () => {
  const { clock, toasts } = setUp();
  const dismissFirst = toasts.showToast('第一条');
  clock.advance(2_000);
  const dismissSecond = toasts.showToast('第二条');
  // Taking away the first message must not touch the second, which has the slot by now. Shown at
  // 2_000 for 2_200 ms, the second lasts until 4_200 and so is still there at 4_000.
  dismissFirst();
  clock.advance(2_000);
  expect(toasts.toast.value?.text).toBe('第二条');
  dismissSecond();
  expect(toasts.toast.value).toBeNull();
});

test('nothing is shown for an empty text or from a page that has gone', () => {
  const { toasts } = setUp();
  toasts.showErrorToast(' \n')();
  toasts.showToast('已保存', { owner: { isGone: true } })();
  toasts.showOverlayToast('');
  expect(toasts.toast.value ?? toasts.overlayToast.value).toBeNull();
});

test('an action runs once, and only where it was offered', () => {
  const { place, toasts } = setUp();
  const owner = { isGone: false };
  // Shows a message, lets `before` change the surroundings, then presses the action. The page is
  // remembered when the message is shown, so the change has to come after that. The slot is
  // emptied even when the action is refused.
  const press = (before = () => {}) => {
    run.mockClear();
    toasts.showToast('已删除', { action: undo, owner });
    before();
    toasts.toast.value?.action?.run();
    expect(toasts.toast.value).toBeNull();
    return run.mock.calls.length;
  };
  expect(press()).toBe(1);
  expect(press(() => (place.page = 'notes'))).toBe(0);
  // The page is still 'notes' from the line before, but this message was shown there too, so only
  // the owner that has gone stops the action.
  expect(press(() => (owner.isGone = true))).toBe(0);
});

test('a message stays while somebody rests on it', () => {
  const { clock, toasts } = setUp();
  toasts.showSuccessToast('已保存');
  toasts.toast.hold();
  clock.advance(60_000);
  expect(toasts.toast.value).not.toBeNull();
  toasts.toast.release();
  clock.advance(1_600);
  expect(toasts.toast.value).toBeNull();
});

test('a message over everything goes after two seconds and leaves the one below alone', () => {
  const { clock, toasts } = setUp();
  toasts.showToast('已删除', { action: undo });
  toasts.showOverlayToast('已复制');
  expect(toasts.overlayToast.value).toEqual({ text: '已复制', position: 'center' });
  clock.advance(2_000);
  expect(toasts.overlayToast.value).toBeNull();
  expect(toasts.toast.value).not.toBeNull();

  // The other way round, the overlay does give way: showToast clears it before showing its own
  // message.
  toasts.showOverlayToast('已创建生日');
  toasts.showToast('已安排在2月5日', { action: undo });
  expect([toasts.overlayToast.value, toasts.toast.value?.text]).toEqual([null, '已安排在2月5日']);
});

test('what others see is said once: not beside a message, and in the words of whoever knows most', () => {
  const { clock, toasts } = setUp();
  // Waits the 300 ms after which words are spoken, reads them, then lets their 5_000 ms run out so
  // that the next case starts with an empty slot.
  const said = () => {
    clock.advance(300);
    const text = toasts.spoken.value?.text;
    clock.advance(5_000);
    return text;
  };
  toasts.sayUnlessTold('已识别');
  toasts.sayUnlessTold('已保存');
  expect(said()).toBe('已保存');
  toasts.say('已完成');
  // Dropped, because say has set isTold, which holds until the waiting words are dealt with.
  // Above, neither text came from say, so the later one simply replaced the earlier.
  toasts.sayUnlessTold('已保存');
  expect(said()).toBe('已完成');

  toasts.showToast('已删除');
  toasts.say('已删除，开会');
  expect(said()).toBeUndefined();
  // The toast from before is 5_300 ms old by now and no longer counts. It is the overlay, coming
  // 100 ms into the wait, that keeps these words back.
  toasts.say('已删除，开会');
  clock.advance(100);
  toasts.showOverlayToast('已删除');
  expect(said()).toBeUndefined();
});
