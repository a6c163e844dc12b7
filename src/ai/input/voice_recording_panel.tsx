import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import MicRounded from '@mui/icons-material/MicRounded';
import Button from '@mui/material/Button';
import type { CSSProperties } from 'react';
import type { SpeechRecorder } from '../../ai_client/speech/speech_recorder.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './voice_recording_panel.module.css';

interface VoiceRecordingPanelProps {
  readonly recorder: SpeechRecorder;
  /** Whether the panel is as wide as a phone, with larger signs. */
  readonly isWide: boolean;
  /** Whether the finger is where letting go sends nothing. */
  readonly isInCancelZone?: boolean;
  /** Buttons that end the recording. Without them it ends when the finger lets go. */
  readonly buttons?: { readonly onDone: () => void; readonly onCancel: () => void };
}

/** What is shown while somebody speaks. */
export function VoiceRecordingPanel({
  recorder,
  isWide,
  isInCancelZone = false,
  buttons,
}: VoiceRecordingPanelProps) {
  const status = useNotifier(recorder.changes, () => recorder.status);
  const seconds = useNotifier(recorder.changes, () => recorder.elapsedSeconds);
  const isRecording = status === 'recording';
  const hasFailed = status === 'failed';
  const text = statusText(status, isInCancelZone, buttons !== undefined);
  return (
    <div className={`${styles.panel} ${hasFailed || isInCancelZone ? styles.warning : ''}`}>
      <span className={isWide ? styles.largeSign : styles.sign}>
        {hasFailed ? <ErrorOutlineRounded /> : <MicRounded />}
      </span>
      <p key={text} className={styles.status} role="status">
        {text}
      </p>
      {buttons && isRecording && <p className={styles.seconds}>{seconds}s</p>}
      {isRecording && <Levels count={isWide ? 28 : 7} />}
      {isRecording && !buttons && (
        <p className={styles.hint}>
          {isInCancelZone ? '继续上滑会保持取消状态' : '向上滑动即可切换到取消状态'}
        </p>
      )}
      {buttons && (
        <div className={styles.buttons}>
          <Button onClick={buttons.onCancel}>取消</Button>
          {isRecording && (
            // Enter presses it, and so sends what was said.
            <Button variant="contained" autoFocus onClick={buttons.onDone}>
              完成
            </Button>
          )}
        </div>
      )}
    </div>
  );
}

function statusText(status: SpeechRecorder['status'], isInCancelZone: boolean, hasButtons: boolean): string {
  if (status === 'starting') return '正在打开麦克风...';
  if (status === 'failed') return '录音启动失败';
  if (status !== 'recording') return '录音已结束';
  if (isInCancelZone) return '松手取消';
  return hasButtons ? '正在录音' : '松手发送，上移取消';
}

/** Moving bars that only show that the app listens: they follow no sound. */
function Levels({ count }: { readonly count: number }) {
  return (
    <div className={`${styles.levels} ${count > 7 ? styles.many : ''}`} aria-hidden>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change.
        <i key={index} style={{ '--turn': index * 0.16 } as CSSProperties} />
      ))}
    </div>
  );
}
