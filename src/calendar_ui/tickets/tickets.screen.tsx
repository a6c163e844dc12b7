/*
 * Shows the ticket pages in the gallery, the calendar on two chosen days so that the sample does
 * not change with the real date.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { TicketCalendarPage } from './ticket_calendar_page.tsx';
import { TicketDisplaySettingsPage } from './ticket_settings_page.tsx';

/**
 * With 15 days of presale, tickets for 1 October go on sale on this day.
 */
const autumn = DateTime.wall(2027, 9, 17);
/**
 * Likewise leads to 6 February 2027, the first day of the lunar year.
 */
const newYear = DateTime.wall(2027, 1, 23);

export const screen: RegisteredScreen = {
  title: '抢票日历',
  views: {
    国庆: () => <Sample today={autumn} />,
    春节: () => <Sample today={newYear} />,
    设置: () => <TicketDisplaySettingsPage />,
  },
};

function Sample({ today }: { readonly today: DateTime }) {
  return (
    <SampleCalendar today={today}>
      <TicketCalendarPage />
    </SampleCalendar>
  );
}
