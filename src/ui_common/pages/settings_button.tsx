import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { useContext } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import { PageBoxContext } from '../look/use_screen.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useService } from '../state/services_context.tsx';

interface SettingsButtonProps {
  /** Called before the settings open. */
  readonly onClick?: () => void;
}

/** The button that opens the settings. Only the tabs of phones need it: beside a wide page the rail has one. */
export function SettingsButton({ onClick }: SettingsButtonProps) {
  const pages = useService(pageOpenerKey);
  const isTab = useContext(PageBoxContext) === null;
  if (!usePhoneLayout() || !isTab) return null;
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
