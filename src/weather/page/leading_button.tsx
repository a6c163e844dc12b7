import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { SettingsButton } from '../../ui_common/pages/settings_button.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';

/** The first button on phones. It leads back to where the page was opened, or from a tab to the settings. */
export function LeadingButton() {
  const { back } = usePageFrame().exits;
  if (!back) return <SettingsButton />;
  return <CvAppBarActionButton icon={<ArrowBackRounded />} tooltip="返回" size={44} onClick={back} />;
}
