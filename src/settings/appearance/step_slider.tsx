import Slider from '@mui/material/Slider';
import type { CSSProperties } from 'react';
import styles from './step_slider.module.css';

interface StepSliderProps {
  readonly title: string;
  readonly labels: readonly string[];
  readonly step: number;
  /** The looks of the letter A at both ends, where that says something. */
  readonly samples?: readonly [CSSProperties, CSSProperties];
  readonly onChange: (step: number) => void;
}

/** A slider for one of a few sizes, weights or the like. */
export function StepSlider({ title, labels, step, samples, onChange }: StepSliderProps) {
  return (
    <div className={styles.row}>
      <span className={styles.title}>{title}</span>
      <output className={styles.value}>{labels[step]}</output>
      <div className={styles.slider}>
        {samples && <Sample look={samples[0]} />}
        <Slider
          aria-label={title}
          getAriaValueText={value => labels[value] ?? ''}
          min={0}
          max={labels.length - 1}
          marks
          value={step}
          onChange={(_, value) => onChange(Number(value))}
        />
        {samples && <Sample look={samples[1]} />}
      </div>
    </div>
  );
}

function Sample({ look }: { readonly look: CSSProperties }) {
  return (
    <span aria-hidden className={styles.sample} style={look}>
      A
    </span>
  );
}
