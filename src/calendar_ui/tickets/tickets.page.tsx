/*
 * Registers the ticket calendar and its settings as pages. The settings are reached from a button
 * in the calendar's app bar, which opens them by key through the page opener.
 */
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { ticketCalendarPageKey, ticketSettingsPageKey } from './ticket_pages.ts';

/**
 * The page is imported inside the function, so its code is fetched when it is called for and not
 * along with this list.
 */
const Calendar = fetchedPage(async () => (await import('./ticket_calendar_page.tsx')).TicketCalendarPage);

const Settings = fetchedPage(
  async () => (await import('./ticket_settings_page.tsx')).TicketDisplaySettingsPage,
);

/**
 * Opens by key, so the button does not depend on the settings page's code.
 */
function SettingsButton() {
  const pages = useService(pageOpenerKey);
  return (
    <CvAppBarActionButton
      icon={<SettingsOutlined />}
      tooltip="设置"
      size={44}
      onClick={() => pages.open(ticketSettingsPageKey)}
    />
  );
}

/**
 * The calendar takes the size shared by tool pages, while the few rows of settings get a smaller
 * one of their own.
 */
export const pages = [
  registerPage(ticketCalendarPageKey, {
    title: '抢票日历',
    ...toolPageSize,
    Page: Calendar,
    Actions: SettingsButton,
  }),
  registerPage(ticketSettingsPageKey, { title: '抢票日历设置', width: 560, height: 440, Page: Settings }),
];
