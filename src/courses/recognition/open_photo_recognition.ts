import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { PickedFile } from '../../platform/files.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Timetable } from '../data/timetable.ts';
import type { ImportSummary } from './course_import_page.ts';

export interface CourseImportInput {
  readonly picture: PickedFile;
  /** The term that the user looks at. */
  readonly currentTerm: Timetable | null;
  /** Gets null when nothing was imported. */
  readonly onClosed: (summary: ImportSummary | null) => void;
}

export const courseImportPageKey = new PageKey<CourseImportInput>('course_recognition');

/** Reads the timetable in a picture. Gives the term that holds it now, or null when nothing was imported. */
export async function openPhotoRecognition(
  services: Services,
  picking: Promise<PickedFile | null | undefined>,
  currentTerm: Timetable | null,
): Promise<Timetable | null> {
  const toasts = services.get(toastCenterKey);
  const picture = await picking.catch(error => {
    toasts.showErrorToast(`无法读取图片：${error instanceof Error ? error.message : error}`);
  });
  if (!picture) return null;
  const summary = await new Promise<ImportSummary | null>(onClosed => {
    services.get(pageOpenerKey).open(courseImportPageKey, { picture, currentTerm, onClosed });
  });
  if (!summary) return null;
  const { term, imported, skipped } = summary;
  const others = skipped > 0 ? `，${skipped} 门重复或无有效节次已跳过` : '';
  toasts.showSuccessToast(`已导入 ${imported} 门课程${others}`);
  return term;
}
