import Switch, { type SwitchProps } from '@mui/material/Switch';
import type { CSSProperties } from 'react';
import styles from './compact_switch.module.css';

interface CompactSwitchProps extends Pick<SwitchProps, 'id' | 'readOnly' | 'aria-describedby'> {
  /** Whether the switch is on. Null where only a part of what it stands for is; a tap then turns all of it on. */
  readonly value: boolean | null;
  /** Called with the new value. Without this the switch cannot be moved. */
  readonly onChange?: ((value: boolean) => void) | undefined;
  /** The name of a switch that no label names. */
  readonly label?: string | undefined;
  /** A colour in place of the accent colour. */
  readonly color?: string | undefined;
}

export function CompactSwitch({
  value,
  onChange,
  label,
  color,
  'aria-describedby': describedBy,
  ...props
}: CompactSwitchProps) {
  const isMixed = value === null;
  return (
    <Switch
      {...props}
      className={`${styles.switch} ${isMixed ? styles.mixed : ''}`}
      checked={value === true}
      disabled={!onChange}
      onChange={(_, checked) => onChange?.(checked)}
      slotProps={{
        root: { style: color ? ({ '--cv-accent': color } as CSSProperties) : undefined },
        input: {
          'aria-label': label,
          'aria-describedby': describedBy,
          // A switch has no third state.
          role: isMixed ? 'checkbox' : 'switch',
          ref: (input: HTMLInputElement | null) => {
            if (input) input.indeterminate = isMixed;
          },
        },
      }}
    />
  );
}
