import type { SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { VoicePrompt } from './voice_prompt.ts';
import { VoiceRecordingPanel } from './voice_recording_panel.tsx';

/** Records in a dialog. Null when the user turns away. */
export function recordSpeech(services: Services): Promise<SpeechRecording | null> {
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<SpeechRecording>(
      '语音输入',
      close => <VoicePromptBody services={services} onEnd={close} />,
      { isTitleHidden: true, maxWidth: 280 },
    );
}

interface VoicePromptBodyProps {
  readonly services: Services;
  readonly onEnd: (recording: SpeechRecording | null) => void;
}

function VoicePromptBody({ services, onEnd }: VoicePromptBodyProps) {
  const prompt = useViewState(VoicePrompt, { services, onEnd });
  const buttons = { onDone: () => void prompt.finish(), onCancel: () => onEnd(null) };
  return <VoiceRecordingPanel recorder={prompt.recorder} isWide={useCompactScreen()} buttons={buttons} />;
}
