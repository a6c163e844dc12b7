import Switch, { type SwitchProps } from '@mui/material/Switch';
import type { CSSProperties } from 'react';
import styles from './compact_switch.module.css';

interface CompactSwitchProps extends Pick<SwitchProps, 'id' | 'readOnly' | 'aria-describedby'> {
  /** Null where what it stands for is partly on; a tap then turns all of it on. */
  readonly value: boolean | null;
  /** Without it the switch cannot be moved. */
  readonly onChange?: ((value: boolean) => void) | undefined;
  /** For a switch that no label names. */
  readonly label?: string | undefined;
  /** In place of the accent colour. */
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
