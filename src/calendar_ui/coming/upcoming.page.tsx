import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { NewEventButton } from './new_event_button.tsx';
import { upcomingPageKey } from './upcoming_page_key.ts';

const UpcomingEventsPage = fetchedPage(
  async () => (await import('./upcoming_events_page.tsx')).UpcomingEventsPage,
);

export const pages = [
  registerPage(upcomingPageKey, {
    title: '近期事件',
    ...toolPageSize,
    Page: UpcomingEventsPage,
    Actions: NewEventButton,
  }),
];
