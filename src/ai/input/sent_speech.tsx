import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import StopRounded from '@mui/icons-material/StopRounded';
import CircularProgress from '@mui/material/CircularProgress';
import { type CSSProperties, useRef, useState } from 'react';
import type { SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import { useBlobAddress } from '../../ui_common/picture/use_blob_address.tsx';
import styles from './sent_speech.module.css';

interface SentSpeechProps {
  readonly recording: SpeechRecording;
  readonly isRead: boolean;
}

/** The longer somebody has spoken, the wider it is. */
export function SentSpeech({ recording: { wav, seconds }, isRead }: SentSpeechProps) {
  const address = useBlobAddress({ type: 'audio/wav', bytes: wav });
  const player = useRef<HTMLAudioElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const length = Math.max(seconds, 1);

  function stop() {
    player.current?.pause();
    setIsPlaying(false);
  }

  function play() {
    if (!player.current) return;
    player.current.currentTime = 0;
    setIsPlaying(true);
    player.current.play().catch(stop);
  }

  return (
    <div className={styles.row}>
      {!isRead && <CircularProgress size={18} aria-label="正在识别" />}
      <button
        type="button"
        aria-label={`${isPlaying ? '停止播放' : '播放'}语音消息，${length}秒`}
        className={styles.speech}
        style={{ '--length': length } as CSSProperties}
        onClick={isPlaying ? stop : play}
      >
        {isPlaying ? <StopRounded /> : <PlayArrowRounded />}
        <span className={isPlaying ? styles.playing : styles.track} />
        {length}s
      </button>
      {/* biome-ignore lint/a11y/useMediaCaption: nobody has written down what was said. */}
      <audio ref={player} src={address} onEnded={stop} />
    </div>
  );
}
