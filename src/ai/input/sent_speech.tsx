import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useRef, useState } from 'react';
import type { SpeechRecording } from '../../ai_client/speech/speech_recorder.ts';
import { useBlobAddress } from '../../ui_common/picture/use_blob_address.tsx';
import { VoiceClipPill } from '../../ui_common/rows/voice_clip_pill.tsx';
import styles from './sent_speech.module.css';

interface SentSpeechProps {
  readonly recording: SpeechRecording;
  readonly isRead: boolean;
}

export function SentSpeech({ recording: { wav, seconds }, isRead }: SentSpeechProps) {
  const address = useBlobAddress({ type: 'audio/wav', bytes: wav });
  const player = useRef<HTMLAudioElement>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const [position, setPosition] = useState(0);

  useEffect(() => {
    const audio = player.current;
    if (!isPlaying || !audio) return;
    const end = () => setIsPlaying(false);
    const follow = () => {
      setPosition(audio.currentTime);
      frame = requestAnimationFrame(follow);
    };
    let frame = requestAnimationFrame(follow);
    audio.currentTime = 0;
    audio.play().catch(end);
    return () => {
      cancelAnimationFrame(frame);
      audio.pause();
      setPosition(0);
    };
  }, [isPlaying]);

  return (
    <div className={styles.row}>
      {!isRead && <CircularProgress size={18} aria-label="正在识别" />}
      <VoiceClipPill
        seconds={Math.max(seconds, 1)}
        playedSeconds={isPlaying ? position : null}
        onPlay={() => setIsPlaying(true)}
        onStop={() => setIsPlaying(false)}
      />
      {/* biome-ignore lint/a11y/useMediaCaption: nobody has written down what was said. */}
      <audio ref={player} src={address} onEnded={() => setIsPlaying(false)} />
    </div>
  );
}
