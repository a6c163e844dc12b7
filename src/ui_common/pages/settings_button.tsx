import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useService } from '../state/services_context.tsx';

interface SettingsButtonProps {
  /** Before the settings open. */
  readonly onClick?: () => void;
}

/** Only phones need it: beside a wide page the rail has one. */
export function SettingsButton({ onClick }: SettingsButtonProps) {
  const pages = useService(pageOpenerKey);
  if (!usePhoneLayout()) return null;
  return (
    <CvAppBarActionButton
      icon={<SettingsOutlined />}
      tooltip="设置"
      size={44}
      onClick={() => {
        onClick?.();
        pages.open(settingsPageKey);
      }}
    />
  );
}
