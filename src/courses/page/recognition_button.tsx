/*
 * Starts reading a timetable out of a picture, from a toolbar button or from another caller. The
 * picture is picked first, and the page receives the promise of it, not the finished file.
 */
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { pickTimetablePicture } from './pick_timetable_picture.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';

export function recognizeTimetable(page: CourseTimetablePage): Promise<void> {
  return page.recognizePicture(pickTimetablePicture(page.props.services));
}

/** The button 识别课表. There is none where nobody can read what a picture shows. */
export function RecognitionButton({ page }: { readonly page: CourseTimetablePage }) {
  // Abilities that are still unknown count as none, so the button can appear on a later render.
  if (!useAssistantAbilities()?.pictures) return null;
  return (
    <CvAppBarActionButton
      icon={<DocumentScannerOutlined />}
      tooltip="识别课表"
      density="compact"
      onClick={() => recognizeTimetable(page)}
    />
  );
}
