import { SpeechRecorder } from '../../ai_client/speech/speech_recorder.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { VoiceRecordingPanel } from './voice_recording_panel.tsx';

interface SampleProps {
  readonly status?: SpeechRecorder['status'];
  readonly isHeld?: boolean;
  readonly isInCancelZone?: boolean;
}

function Sample({ status = 'recording', isHeld = false, isInCancelZone = false }: SampleProps) {
  const recorder = new SpeechRecorder(useService(deviceKey), () => {});
  Object.assign(recorder, { status, elapsedSeconds: 12 });
  const buttons = { onDone() {}, onCancel() {} };
  return (
    <VoiceRecordingPanel
      recorder={recorder}
      isWide={isHeld}
      isInCancelZone={isInCancelZone}
      {...(!isHeld && { buttons })}
    />
  );
}

export const screen: RegisteredScreen = {
  title: '语音输入',
  views: {
    录音: () => <Sample />,
    失败: () => <Sample status="failed" />,
    按住: () => <Sample isHeld />,
    上移: () => <Sample isHeld isInCancelZone />,
  },
};
