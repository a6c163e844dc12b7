import type { ReactNode } from 'react';
import { Hint } from '../hints/hint.tsx';
import styles from './segment_track.module.css';

/** One of Material's icons, or a component that takes up as much room. */
export type SegmentIcon = (props: { readonly className?: string | undefined }) => ReactNode;

interface SegmentFaceProps {
  readonly icon?: SegmentIcon | undefined;
  readonly label: string;
  readonly trailingIcon?: SegmentIcon | undefined;
}

/** What is seen in a segment. */
export function SegmentFace({ icon: Icon, label, trailingIcon: TrailingIcon }: SegmentFaceProps) {
  return (
    <>
      {Icon && <Icon className={styles.icon} />}
      {label && <span className={styles.label}>{label}</span>}
      {TrailingIcon && <TrailingIcon className={styles.trailingIcon} />}
    </>
  );
}

interface RadioSegmentProps extends SegmentFaceProps {
  /** A name that the segments of a track share, so that the arrow keys walk through them. */
  readonly group: string;
  readonly labelShown?: boolean;
  readonly tooltip?: string | undefined;
  readonly checked: boolean;
  readonly disabled?: boolean;
  /** A colour of the segment's own, which stays when it is disabled. */
  readonly foreground?: string | undefined;
  readonly onChange: () => void;
  /** Called for a press on the segment that is chosen already. */
  readonly onReselect?: (() => void) | undefined;
}

export function RadioSegment({
  group,
  label,
  labelShown = true,
  tooltip = labelShown ? '' : label,
  checked,
  disabled = false,
  foreground,
  onChange,
  onReselect,
  icon,
  trailingIcon,
}: RadioSegmentProps) {
  return (
    <label
      className={styles.segment}
      style={foreground === undefined ? undefined : { color: foreground, opacity: 1 }}
    >
      <Hint title={tooltip} describeChild={tooltip !== label}>
        <input
          type="radio"
          name={group}
          aria-label={label || tooltip}
          checked={checked}
          disabled={disabled}
          onChange={onChange}
          onClick={checked ? onReselect : undefined}
          onKeyUp={event => {
            // Browsers make a click of this key only while the button is not checked.
            if (checked && event.key === ' ') onReselect?.();
          }}
        />
      </Hint>
      <SegmentFace icon={icon} label={labelShown ? label : ''} trailingIcon={trailingIcon} />
    </label>
  );
}
