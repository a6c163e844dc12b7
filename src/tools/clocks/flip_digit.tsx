import { useState } from 'react';
import styles from './flip_digit.module.css';

interface FlipDigitProps {
  /** The text on the card, of one or two characters. */
  readonly text: string;
  /** Whether the card is seen to turn to another text. */
  readonly isAnimated: boolean;
}

/** A card that turns to another text as the boards of old stations do. */
export function FlipDigit({ text, isAnimated }: FlipDigitProps) {
  const [card, setCard] = useState({ text, previous: text, flips: 0 });
  if (card.text !== text) setCard({ text, previous: card.text, flips: card.flips + 1 });
  const isFlipped = isAnimated && card.flips > 0;
  return (
    <span className={styles.card}>
      <Half half="upper" text={text} />
      <Half half="lower" text={isFlipped ? card.previous : text} />
      {isFlipped && (
        // Both halves stay as their animation ends: the old one stands on edge, the new one covers the lower half.
        <span key={card.flips}>
          <Half half="upper" text={card.previous} isFlap />
          <Half half="lower" text={text} isFlap />
        </span>
      )}
    </span>
  );
}

interface HalfProps {
  readonly half: 'upper' | 'lower';
  readonly text: string;
  readonly isFlap?: boolean;
}

function Half({ half, text, isFlap = false }: HalfProps) {
  return (
    <span className={`${styles.half} ${styles[half]} ${isFlap ? styles.flap : ''}`}>
      <span>{text}</span>
    </span>
  );
}
