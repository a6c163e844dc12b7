/*
 * Puts the views into the services, fills in the page names and renders the frame into the page.
 * With a root it also begins to fetch the first tab's code, without waiting for it, so that
 * drawing is not held up. Without a root it loads the gallery first and renders that in the same
 * frame. The views are provided before the render, so components find them from their first run.
 */
import { createRoot } from 'react-dom/client';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { calendarViews } from '../../calendar_ui/page/calendar_views.tsx';
import { provideCourseViews } from '../../courses/course_views.tsx';
import { fetchMonthCards, provideMonthCards } from '../../home/month_cards/provide_month_cards.tsx';
import { provideTrackerViews } from '../../trackers/tracker_views.tsx';
import { isPhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageTextMeasure } from '../../ui_common/text_measure/page_text_measure.tsx';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { provideNoticeViews } from '../remote_config/provide_notice_views.tsx';
import { defaultDesktopTabId, defaultPhoneTabId } from '../shell/home_tabs.ts';
import type { OpenedPages } from '../shell/opened_pages.ts';
import { keyedPages, tabPages } from '../shell/pages.tsx';
import { provideUpdateViews } from '../updates/provide_update_views.tsx';
import { AppFrame } from './app_frame.tsx';
import type { AppRootState } from './app_root.ts';
import { AppRoot } from './app_root.tsx';

/** Draws the window: the app or, without a root, the gallery. */
export async function drawWindow(
  services: Services,
  pages: OpenedPages,
  root: AppRootState | null,
): Promise<void> {
  services.provide(textMeasureKey, new PageTextMeasure());
  provideTrackerViews(services);
  provideCourseViews(services);
  provideMonthCards(services);
  provideUpdateViews(services);
  provideNoticeViews(services);
  // `pages` was created before the page tables were loaded. It gets its names and tab ids from
  // them here, before the frame that receives it is rendered.
  pages.knownNames = [...keyedPages.keys()];
  pages.tabIds = [...tabPages.keys()];
  if (root) fetchFirstTab(services);
  // The gallery is imported only in this branch, so a normal start does not load it. The render
  // waits for that import.
  const content = root ? (
    <AppRoot root={root} />
  ) : (
    await import('../gallery/gallery.tsx').then(({ openGallery }) => openGallery(location.pathname, services))
  );
  // Falls back to the body when the document has no element with the id 'root'.
  createRoot(document.getElementById('root') ?? document.body).render(
    <AppFrame services={services} pages={pages}>
      {content}
    </AppFrame>,
  );
}

/** Fetches the view of the first tab while the data are loaded, for which the home page waits. */
function fetchFirstTab(services: Services): void {
  const settings = services.get(appSettingsKey);
  // The phone layout chooses from the tabs set for the phone's navigation, the desktop layout from
  // the settings alone.
  const id = isPhoneLayout()
    ? defaultPhoneTabId(settings, settings.mobileNavTabs)
    : defaultDesktopTabId(settings);
  // The almanac tab fetches the month cards. Other tabs use the `fetchPage` of their entry in
  // `tabPages`, which may be absent.
  const fetchPage = id === 'almanac' ? fetchMonthCards : tabPages.get(id)?.fetchPage;
  // Only the calendar tab has a second part to fetch, the view chosen in the settings. For other
  // tabs null matches no view, `fetchView` stays undefined and the loop below skips it.
  const view = id === 'calendar' ? settings.calendarView : null;
  const fetchView = calendarViews.find(({ id }) => id === view)?.fetchView;
  // A failure is told when the home page asks again. The app may just be ending.
  for (const fetch of [fetchPage, fetchView]) fetch?.().catch(() => {});
}
