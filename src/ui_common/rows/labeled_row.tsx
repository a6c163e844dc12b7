import { type ReactNode, useId } from 'react';
import { RowIcon, type RowTexts, TitleAndSubtitle } from './row_texts.tsx';
import styles from './rows.module.css';

interface ControlLabels {
  readonly id: string;
  /** Names the subtitle as a description, so that the name of the control stays short. */
  readonly 'aria-describedby': string | undefined;
}

interface LabeledRowProps extends RowTexts {
  /** Draws the switch or radio button with the names that the row has for it. */
  readonly control: (labels: ControlLabels) => ReactNode;
  readonly controlFirst?: boolean;
  readonly trailing?: ReactNode;
  readonly disabled: boolean;
}

/** A row that belongs to one switch or radio button: a tap anywhere reaches it. */
export function LabeledRow({
  control,
  controlFirst = false,
  trailing,
  disabled,
  title,
  subtitle,
  ...icon
}: LabeledRowProps) {
  const id = useId();
  const subtitleId = `${id}-subtitle`;
  const drawn = control({ id, 'aria-describedby': subtitle ? subtitleId : undefined });
  return (
    <div className={`${styles.row} ${disabled ? styles.disabled : ''}`}>
      {controlFirst && drawn}
      <RowIcon {...icon} />
      <TitleAndSubtitle
        title={
          <label htmlFor={id} className={styles.label}>
            {title}
          </label>
        }
        subtitle={subtitle && <span id={subtitleId}>{subtitle}</span>}
      />
      {trailing}
      {!controlFirst && drawn}
    </div>
  );
}
