import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import type { SpeechRecorder } from '../../ai_client/speech/speech_recorder.ts';
import type { HeldPress } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { speakWhileHeld } from './speak_while_held.ts';
import { VoicePrompt } from './voice_prompt.ts';

async function start() {
  const device = await createTestDevice();
  const toasts = new ToastCenter(device.clock, () => null);
  const services = new Services().provide(deviceKey, device).provide(toastCenterKey, toasts);
  return {
    ...{ device, services },
    told: () => toasts.overlayToast.value?.text,
    [Symbol.asyncDispose]: () => device.dispose(),
  };
}

type Outcome = Awaited<HeldPress['outcome']>;

test.each<[string, number, Outcome | null, number | undefined, string | undefined]>([
  ['let go', 3000, 'sent', 3, undefined],
  ['let go at once', 900, 'sent', undefined, '语音太短，请重试'],
  ['let go further up', 3000, 'canceled', undefined, undefined],
  ['never let go', 60_000, null, 60, undefined],
])('a finger that has %s', async (_, milliseconds, outcome, seconds, told) => {
  await using app = await start();
  const { clock, microphone } = app.device;
  let letGo = (_: Outcome) => {};
  const press = { outcome: new Promise<Outcome>(resolve => (letGo = resolve)) };
  const hide = vi.fn();
  const show = vi.fn((_: SpeechRecorder) => hide);
  const speaking = speakWhileHeld(app.services, press, show);
  await nextTurn();
  expect([show.mock.calls.length, microphone.openCount]).toEqual([1, 1]);
  clock.advance(milliseconds);
  if (outcome) letGo(outcome);
  expect((await speaking)?.seconds).toBe(seconds);
  expect([hide.mock.calls.length, microphone.openCount, app.told()]).toEqual([1, 0, told]);
});

test('who is asked for the microphone lets go first: it is freed as soon as it is there', async () => {
  await using app = await start();
  const { microphone } = app.device;
  let allow = () => {};
  microphone.answer = new Promise(resolve => (allow = () => resolve('allowed')));
  const show = vi.fn();
  expect(await speakWhileHeld(app.services, { outcome: Promise.resolve('sent') }, show)).toBeNull();
  allow();
  await nextTurn();
  expect([show.mock.calls.length, microphone.openCount]).toEqual([0, 0]);
});

test('a microphone that is refused or missing says so', async () => {
  await using app = await start();
  const { microphone } = app.device;
  const press = { outcome: new Promise<Outcome>(() => {}) };
  microphone.answer = 'refused';
  expect(await speakWhileHeld(app.services, press, vi.fn())).toBeNull();
  expect(app.told()).toBe('请在系统设置中允许麦克风权限');
  microphone.isMissing = true;
  expect(await speakWhileHeld(app.services, press, vi.fn())).toBeNull();
  expect(app.told()).toBe('录音启动失败');
});

test('the dialog gives what was said, ends by itself, and frees the microphone when it is closed', async () => {
  await using app = await start();
  const { clock, microphone } = app.device;
  const onEnd = vi.fn();
  const open = async () => {
    const prompt = new VoicePrompt({ services: app.services, onEnd });
    const close = prompt.attach(() => {});
    await nextTurn();
    return { prompt, close };
  };
  const first = await open();
  await first.prompt.finish();
  expect(onEnd).toHaveBeenLastCalledWith(expect.objectContaining({ seconds: 0 }));
  first.close();

  const second = await open();
  clock.advance(60_000);
  await nextTurn();
  expect(onEnd).toHaveBeenLastCalledWith(expect.objectContaining({ seconds: 60 }));
  second.close();

  const closed = await open();
  expect(microphone.openCount).toBe(1);
  closed.close();
  expect([microphone.openCount, onEnd.mock.calls.length]).toEqual([0, 2]);

  vi.spyOn(microphone, 'open').mockResolvedValueOnce({
    finish: () => Promise.reject(new Error('Unable to decode audio data')),
    cancel() {},
  });
  const pressedTwice = await open();
  await pressedTwice.prompt.finish();
  expect([onEnd.mock.lastCall, app.told()]).toEqual([[null], '语音太短，请重试']);

  microphone.answer = 'refused';
  await open();
  expect([onEnd.mock.lastCall, app.told()]).toEqual([[null], '请在系统设置中允许麦克风权限']);
});
