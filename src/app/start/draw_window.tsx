import { createRoot } from 'react-dom/client';
import type { Services } from '../../app_state/services.ts';
import { provideCourseViews } from '../../courses/course_views.tsx';
import { provideTrackerViews } from '../../trackers/tracker_views.tsx';
import { PageTextMeasure } from '../../ui_common/text_measure/page_text_measure.tsx';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import type { OpenedPages } from '../shell/opened_pages.ts';
import { keyedPages, tabPages } from '../shell/pages.tsx';
import { AppFrame } from './app_frame.tsx';
import type { AppRootState } from './app_root.ts';
import { AppRoot } from './app_root.tsx';

/** Without a root it is the gallery. */
export async function drawWindow(
  services: Services,
  pages: OpenedPages,
  root: AppRootState | null,
): Promise<void> {
  services.provide(textMeasureKey, new PageTextMeasure());
  provideTrackerViews(services);
  provideCourseViews(services);
  pages.knownNames = [...keyedPages.keys()];
  pages.tabIds = [...tabPages.keys()];
  const content = root ? (
    <AppRoot root={root} />
  ) : (
    await import('../gallery/gallery.tsx').then(({ openGallery }) => openGallery(location.pathname, services))
  );
  createRoot(document.getElementById('root') ?? document.body).render(
    <AppFrame services={services} pages={pages}>
      {content}
    </AppFrame>,
  );
}
