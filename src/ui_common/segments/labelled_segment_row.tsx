import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import styles from './labelled_segment_row.module.css';
import { SegmentedButtonGroup, type SegmentedButtonOption } from './segmented_button_group.tsx';

interface LabelledSegmentRowProps<T> {
  readonly label: string;
  /** Keeps the controls of several rows in line. */
  readonly labelWidth: number;
  readonly value: T;
  readonly options: readonly SegmentedButtonOption<T>[];
  readonly onChange: (value: T) => void;
  /** Opens settings that belong to the choice. With this there is a button for them. */
  readonly onSettings?: () => void;
  readonly settingsTooltip?: string;
  /** Whether the settings count at the moment. */
  readonly settingsActive?: boolean;
}

/** A caption and a choice beside it. */
export function LabelledSegmentRow<T>(props: LabelledSegmentRowProps<T>) {
  const { label, labelWidth, onSettings, settingsTooltip = '设置', settingsActive = false } = props;
  return (
    <div className={styles.row}>
      <span className={styles.label} style={{ minWidth: `${labelWidth / 16}rem` }}>
        {label}
      </span>
      <SegmentedButtonGroup
        label={label}
        value={props.value}
        options={props.options}
        onChange={props.onChange}
        equalWidths
      />
      {onSettings && (
        <CvAppBarActionButton
          icon={<SettingsOutlined />}
          tooltip={settingsTooltip}
          size={28}
          iconSize={16}
          color={settingsActive ? 'primary' : 'default'}
          onClick={onSettings}
        />
      )}
    </div>
  );
}
