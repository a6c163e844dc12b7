/*
 * A button of the app bar that turns the screen to the given side, drawn only where turning is
 * possible. Where the browser refuses after all, a toast asks the user to turn the phone by hand.
 */
import ScreenRotationRounded from '@mui/icons-material/ScreenRotationRounded';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';
import { canTurnScreen, turnScreen } from './turn_screen.tsx';

interface TurnButtonProps {
  readonly page: CourseTimetablePage;
  readonly turn: 'landscape' | 'portrait';
}

/** Turns the screen. A phone on its side shows the whole week. */
export function TurnButton({ page, turn }: TurnButtonProps) {
  if (!canTurnScreen()) return null;
  const isForWeek = turn === 'landscape';

  async function press(): Promise<void> {
    // A refusal comes back as false and not as an error, so no catch is needed here.
    if (await turnScreen(turn)) return;
    const text = isForWeek ? '请把手机横过来，查看完整一周' : '请把手机竖起来';
    page.props.services.get(toastCenterKey).showToast(text);
  }

  return (
    <CvAppBarActionButton
      icon={<ScreenRotationRounded />}
      tooltip={isForWeek ? '横屏查看完整一周' : '切换为竖屏'}
      density="compact"
      onClick={press}
    />
  );
}
