import { SpeechRecorder, type SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import type { HeldPress } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noMicrophone, tooShort } from './voice_prompt.ts';

/** Records until the finger lets go. Null when there is nothing to send, which the user has been told. */
export async function speakWhileHeld(
  services: Services,
  { outcome }: Pick<HeldPress, 'outcome'>,
  show: (recorder: SpeechRecorder) => Cancel,
): Promise<SpeechRecording | null> {
  const toasts = services.get(toastCenterKey);
  let fill = () => {};
  const isFull = new Promise<'sent'>(resolve => {
    fill = () => resolve('sent');
  });
  const recorder = new SpeechRecorder(services.get(deviceKey), fill);
  const letGo = Promise.race([outcome, isFull]);
  // Whoever is first asked for the microphone has to let go of the button to answer.
  if (await Promise.race([letGo, recorder.start()])) {
    recorder.cancel();
    return null;
  }
  if (recorder.status !== 'recording') {
    toasts.showOverlayToast(recorder.status === 'refused' ? noMicrophone : '录音启动失败');
    return null;
  }
  const hide = show(recorder);
  const isSent = (await letGo) === 'sent';
  hide();
  if (!isSent) {
    recorder.cancel();
    return null;
  }
  const recording = await recorder.stop();
  if (recording && recording.seconds > 0) return recording;
  toasts.showOverlayToast(tooShort);
  return null;
}
