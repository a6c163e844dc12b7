import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import type { SpeechRecorder } from '../../ai_client/speech/speech_recorder.ts';
import { assistantEntryKey, type HeldPress } from '../../app_state/assistant_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { currentChatSession } from '../conversation/current_session.ts';
import styles from './held_speech.module.css';
import { speakWhileHeld } from './speak_while_held.ts';
import { VoiceRecordingPanel } from './voice_recording_panel.tsx';

/** Records while the finger rests on the button, then opens the conversation, in which the answer comes. */
export async function askWhileHeld(
  services: Services,
  press: HeldPress,
  setOverlay: (overlay: ReactNode) => void,
): Promise<void> {
  const recording = await speakWhileHeld(services, press, recorder => {
    setOverlay(createPortal(<HeldSpeech recorder={recorder} press={press} />, document.body));
    return () => setOverlay(null);
  });
  if (!recording) return;
  services.get(assistantEntryKey).showAIPopover();
  await currentChatSession(services).say(recording);
}

interface HeldSpeechProps {
  readonly recorder: SpeechRecorder;
  readonly press: HeldPress;
}

/** Lies over the page, which the finger still holds. */
function HeldSpeech({ recorder, press }: HeldSpeechProps) {
  return (
    <div className={styles.overlay}>
      <VoiceRecordingPanel recorder={recorder} isWide isInCancelZone={useNotifier(press.isInCancelZone)} />
    </div>
  );
}
