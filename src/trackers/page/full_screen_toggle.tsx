import FullscreenExitRounded from '@mui/icons-material/FullscreenExitRounded';
import FullscreenRounded from '@mui/icons-material/FullscreenRounded';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { TrackerPageState } from './tracker_page.ts';

/** Gives the right half of a wide page the room of the whole page, or takes it back. */
export function FullScreenToggle({ page }: { readonly page: TrackerPageState }) {
  const isOn = page.isListCollapsed;
  return (
    <CvAppBarActionButton
      icon={isOn ? <FullscreenExitRounded /> : <FullscreenRounded />}
      tooltip={isOn ? '退出全屏' : '全屏查看'}
      size={36}
      onClick={() => page.toggleListCollapsed()}
    />
  );
}
