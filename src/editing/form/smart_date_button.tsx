/*
 * Draws the app bar button that shows whether smart date recognition is on and hands a click to
 * the form, which does the switching.
 */
import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './smart_date_button.module.css';

interface SmartDateButtonProps {
  /**
   * Any object with this one method will do, so the button is not tied to a form class.
   */
  readonly form: { toggleSmartDates(): void };
}

export function SmartDateButton({ form }: SmartDateButtonProps) {
  const settings = useService(appSettingsKey);
  // The state comes from the settings and follows their revision, not that of the form.
  const isOn = useNotifier(settings.settingsRevision, () => settings.aiSmartDateParseEnabled);
  return (
    <CvAppBarActionButton
      icon={<AutoFixHighRounded />}
      tooltip={isOn ? '已开启智能日期识别，点击关闭' : '已关闭智能日期识别，点击开启'}
      density="compact"
      className={isOn ? styles.smartOn : styles.smartOff}
      onClick={() => form.toggleSmartDates()}
    />
  );
}
