/*
 * Records on a test device whose clock is moved by hand, then sends the recording through
 * SpeechService to a test assistant and compares what arrived there.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { samplesPerSecond } from '../../platform/microphone.ts';
import { SpeechRecorder } from './speech_recorder.ts';
import { SpeechService } from './speech_service.ts';

const never = new AbortController().signal;

test('what is recorded is understood; it ends with its first minute, and the microphone is free', async () => {
  await using service = await TestService.start();
  await using device = await createTestDevice({ assistant: await service.startAssistant() });
  const { clock, microphone } = device;
  // One second more than there is room for, so the length below shows that the rest is cut off.
  microphone.heard = 61 * samplesPerSecond;
  let isFull = false;
  const recorder = new SpeechRecorder(device, () => {
    isFull = true;
  });
  await recorder.start();
  clock.advance(59_999);
  expect([recorder.elapsedSeconds, isFull]).toEqual([59, false]);
  clock.advance(1);
  expect([microphone.openCount, isFull]).toEqual([1, true]);
  // Not awaited yet: the microphone has to be free as soon as stop is called, before the recording
  // is ready.
  const stopping = recorder.stop();
  expect(microphone.openCount).toBe(0);
  const recording = await stopping;
  expect(recording?.seconds).toBe(60);

  const wav = recording?.wav ?? new Uint8Array();
  service.assistant.answer('speech', ({ format, rate, channel, len, speech }) => {
    const heard = Buffer.from(String(speech), 'base64');
    return JSON.stringify([format, rate, channel, len, heard.toString('latin1', 8, 16), heard.length]);
  });
  // 44 bytes of head, then two bytes for each sample of 60 seconds.
  const length = 44 + 60 * samplesPerSecond * 2;
  const speech = new SpeechService({ device, users: null });
  expect(JSON.parse(await speech.recognize(wav, never))).toEqual([
    ...['wav', samplesPerSecond, 1, length],
    ...['WAVEfmt ', length],
  ]);
});
