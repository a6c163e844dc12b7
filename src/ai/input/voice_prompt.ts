import { SpeechRecorder, type SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface VoicePromptProps {
  readonly services: Services;
  /** Closes the dialog; null when there is nothing to send. */
  readonly onEnd: (recording: SpeechRecording | null) => void;
}

export const noMicrophone = '请在系统设置中允许麦克风权限';
export const tooShort = '语音太短，请重试';

/** A dialog that records as long as it is open. */
export class VoicePrompt extends ViewState<VoicePromptProps> {
  readonly recorder = new SpeechRecorder(this.props.services.get(deviceKey), () => void this.finish());

  override start(): void {
    void this.record();
  }

  /** Ends the recording, however the dialog is closed. */
  override stop(): void {
    this.recorder.cancel();
  }

  async finish(): Promise<void> {
    const recording = await this.recorder.stop();
    if (this.isGone) return;
    if (!recording) this.say(tooShort);
    this.props.onEnd(recording);
  }

  private async record(): Promise<void> {
    await this.recorder.start();
    if (this.recorder.status !== 'refused') return;
    this.say(noMicrophone);
    this.props.onEnd(null);
  }

  private say(text: string): void {
    this.props.services.get(toastCenterKey).showOverlayToast(text);
  }
}
