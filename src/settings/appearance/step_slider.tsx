import Slider from '@mui/material/Slider';
import type { CSSProperties } from 'react';
import styles from './step_slider.module.css';

interface StepSliderProps {
  readonly title: string;
  readonly labels: readonly string[];
  readonly step: number;
  /** The letter A as it looks at both ends. */
  readonly samples: readonly [CSSProperties, CSSProperties];
  readonly onChange: (step: number) => void;
}

/** One of a few sizes or weights. */
export function StepSlider({ title, labels, step, samples, onChange }: StepSliderProps) {
  const [first, last] = samples;
  return (
    <div className={styles.row}>
      <span className={styles.title}>{title}</span>
      <output className={styles.value}>{labels[step]}</output>
      <div className={styles.slider}>
        <span aria-hidden style={first}>
          A
        </span>
        <Slider
          aria-label={title}
          getAriaValueText={value => labels[value] ?? ''}
          min={0}
          max={labels.length - 1}
          marks
          value={step}
          onChange={(_, value) => onChange(Number(value))}
        />
        <span aria-hidden style={last}>
          A
        </span>
      </div>
    </div>
  );
}
