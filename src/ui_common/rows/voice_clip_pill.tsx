/*
 * Draws a button that plays or stops a voice clip. It keeps no state: `playedSeconds` from the
 * caller decides the icon, the spoken text, the filled part and which callback a press reaches.
 */
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import StopRounded from '@mui/icons-material/StopRounded';
import { Spoken } from '../cards/spoken.tsx';
import styles from './voice_clip_pill.module.css';

interface VoiceClipPillProps {
  readonly seconds: number;
  /** How many seconds have been played; null while the clip rests. */
  readonly playedSeconds: number | null;
  readonly onPlay: () => void;
  readonly onStop: () => void;
}

const widthOfOneSecond = 96;
const widthOfOneMinute = 360;

/** A recorded voice clip, the longer the wider. */
export function VoiceClipPill({ seconds, playedSeconds, onPlay, onStop }: VoiceClipPillProps) {
  // Whole seconds, for label and width alike. A clip under one second gives 0, and the check
  // before the division below keeps that out.
  const length = Math.floor(seconds);
  // Runs from 0 at one second to 1 at sixty and stays there. 18 seconds give 17/59, so 96 + 0.288
  // * 264, about 172 pixels.
  const share = Math.min(1, Math.max(0, (length - 1) / 59));
  const isPlaying = playedSeconds !== null;
  return (
    <button
      type="button"
      className={styles.pill}
      style={{ width: widthOfOneSecond + share * (widthOfOneMinute - widthOfOneSecond) }}
      onClick={isPlaying ? onStop : onPlay}
    >
      {isPlaying && length > 0 && (
        <span className={styles.played} style={{ width: `${Math.min(1, playedSeconds / length) * 100}%` }} />
      )}
      {isPlaying ? <StopRounded /> : <PlayArrowRounded />}
      <span>
        <Spoken as={`${isPlaying ? '停止' : '播放'}语音，${length}秒`}>{length}s</Spoken>
      </span>
    </button>
  );
}
