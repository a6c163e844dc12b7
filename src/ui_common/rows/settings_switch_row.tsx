import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import { CompactSwitch } from './compact_switch.tsx';
import { CvAppBarActionButton } from './cv_app_bar_action_button.tsx';
import { LabeledRow } from './labeled_row.tsx';
import { RowProgress, type RowTexts } from './row_texts.tsx';

interface SettingsSwitchRowProps extends RowTexts {
  readonly value: boolean;
  /** Called with the new value. Without this the switch cannot be moved. */
  readonly onChange?: ((value: boolean) => void) | undefined;
  /** Whether the last change is still being carried out. Until then the switch takes no other. */
  readonly busy?: boolean | undefined;
  readonly onHelp?: (() => void) | undefined;
  readonly helpTooltip?: string | undefined;
}

export function SettingsSwitchRow({
  value,
  onChange,
  busy,
  onHelp,
  helpTooltip = '帮助说明',
  ...texts
}: SettingsSwitchRowProps) {
  return (
    <LabeledRow
      {...texts}
      disabled={!onChange}
      trailing={
        <>
          {onHelp && (
            <CvAppBarActionButton
              icon={<HelpOutlineRounded />}
              iconSize={18}
              size={36}
              tooltip={helpTooltip}
              onClick={onHelp}
            />
          )}
          {busy && <RowProgress />}
        </>
      }
      control={labels => <CompactSwitch {...labels} value={value} onChange={onChange} readOnly={busy} />}
    />
  );
}
