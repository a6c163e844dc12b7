import { type CSSProperties, useId } from 'react';
import { useTextMeasure } from '../text_measure/use_text_measure.tsx';
import { type ButtonSegments, fitButtonSegments, measureButtonSegments } from './button_segments.ts';
import { RadioSegment, type SegmentIcon } from './segment.tsx';
import trackStyles from './segment_track.module.css';
import { SegmentTrack } from './segment_track.tsx';
import styles from './segmented_button_group.module.css';
import { useSteadyLayout } from './use_steady_layout.tsx';

/** The looks of a group: raised has thin borders, tonal none. */
type SegmentedButtonStyle = 'raised' | 'tonal';

export interface SegmentedButtonOption<T> {
  readonly value: T;
  readonly label: string;
  readonly icon?: SegmentIcon;
  readonly trailingIcon?: SegmentIcon;
  readonly tooltip?: string;
  readonly enabled?: boolean;
  /** The colour of the mark, and of what stands on it, while this option is chosen. */
  readonly selectedColor?: string;
  readonly selectedForeground?: string;
}

interface SegmentedButtonGroupProps<T> extends ButtonSegments {
  /** The name of the whole choice, which is read out. */
  readonly label: string;
  /** The value of the chosen option. When no option has an equal one, none is chosen. */
  readonly value: T;
  readonly options: readonly SegmentedButtonOption<T>[];
  readonly onChange: (value: T) => void;
  /** The height of the segments; 32 without it. For a finger they are higher. */
  readonly height?: number;
  /** Whether the group fills the whole line. */
  readonly expand?: boolean;
  readonly enabled?: boolean;
  readonly style?: SegmentedButtonStyle;
}

/** A choice between a few options that all stay in sight. */
export function SegmentedButtonGroup<T>(props: SegmentedButtonGroupProps<T>) {
  const { label, value, options, onChange, fontSize = 13, height = 32, enabled = true } = props;
  const { expand = false, style = 'raised' } = props;
  const text = useTextMeasure();
  const group = useId();
  const widest = measureButtonSegments(props, text, Number.POSITIVE_INFINITY);
  const narrowest = measureButtonSegments(props, text, 0);
  const { box, available, layout } = useSteadyLayout([
    { ...widest, neededWidth: widest.naturalWidth },
    { ...narrowest, neededWidth: 0 },
  ]);
  if (options.length === 0 || !layout) return null;

  const { labelsShown } = layout;
  const { widths, labelScale } = fitButtonSegments(props, layout, text, available);
  const selected = options.findIndex(option => option.value === value);
  const look = {
    '--segment-height': `${height}px`,
    '--segment-mark': options[selected]?.selectedColor,
    fontSize: `${(fontSize * labelScale) / 16}rem`,
  } as CSSProperties;
  return (
    <div
      ref={box}
      className={trackStyles.box}
      // The box has room for the labels, so that they come back as soon as the line has.
      style={{ width: expand ? '100%' : Math.ceil(widest.naturalWidth) }}
    >
      <SegmentTrack
        role="radiogroup"
        label={label}
        widths={widths}
        marked={selected < 0 ? null : selected}
        className={styles[style]}
        style={look}
      >
        {options.map((option, index) => (
          <RadioSegment
            key={option.label || option.tooltip}
            group={group}
            icon={option.icon}
            label={option.label}
            trailingIcon={option.trailingIcon}
            tooltip={option.tooltip}
            labelShown={labelsShown}
            checked={index === selected}
            disabled={!enabled || option.enabled === false}
            foreground={index === selected ? option.selectedForeground : undefined}
            onChange={() => onChange(option.value)}
          />
        ))}
      </SegmentTrack>
    </div>
  );
}
