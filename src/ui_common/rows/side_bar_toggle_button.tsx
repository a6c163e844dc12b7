/*
 * Draws the button for the side list: a menu icon where the list opens as a menu, otherwise a side
 * bar icon whose tooltip follows `collapsed`.
 */
import MenuRounded from '@mui/icons-material/MenuRounded';
import { createSvgIcon } from '@mui/material/SvgIcon';
import { CvAppBarActionButton } from './cv_app_bar_action_button.tsx';

interface SideBarToggleButtonProps {
  /** Whether the list opens as a menu, as on phones, in place of showing beside the page. */
  readonly menuMode: boolean;
  readonly collapsed: boolean;
  readonly onClick: () => void;
}

export function SideBarToggleButton({ menuMode, collapsed, onClick }: SideBarToggleButtonProps) {
  if (menuMode) return <CvAppBarActionButton icon={<MenuRounded />} tooltip="菜单" onClick={onClick} />;
  return (
    <CvAppBarActionButton
      icon={<SideBarIcon />}
      size={36}
      tooltip={collapsed ? '展开侧栏' : '收起侧栏'}
      onClick={onClick}
    />
  );
}

/**
 * May stand below its use, since the component reads it only when drawn. `fill="none"` is needed
 * because MUI icons are filled by default.
 */
const SideBarIcon = createSvgIcon(
  <g fill="none" stroke="currentColor" strokeWidth="1.8" strokeLinecap="round">
    <rect x="2.5" y="4" width="19" height="16" rx="4" />
    <path d="M9 7v10" />
  </g>,
  'SideBar',
);
