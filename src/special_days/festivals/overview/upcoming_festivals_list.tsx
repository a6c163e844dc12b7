/*
 * Lists the coming festivals as cards, taken from the holiday manager's calendar and today's date.
 * A change of the holidays reaches the list through the manager's revision, and a change of the
 * day through useToday. When nothing is left to show, the empty state offers a way to the festival
 * settings instead. A press on a card opens the encyclopedia entry for the holiday's name.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import { useContext } from 'react';
import { settingsPageKey } from '../../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { holidayRuleText } from '../../../calendar_core/festivals/holiday_rule.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { openEncyclopedia } from '../../../ui_common/links/encyclopedia.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { useToday } from '../../../ui_common/state/use_today.tsx';
import { SpecialDayListCard } from '../../cards/special_day_list_card.tsx';
import { festivalColor } from '../festival_color.ts';
import { upcomingFestivals } from './coming_days.ts';
import { DayList } from './day_list.tsx';
import { festivalEntry } from './festival_articles.ts';

/** The festivals of the coming year. A press tells more about one. */
export function UpcomingFestivalsList() {
  const services = useContext(ServicesContext);
  const holidays = services.get(holidayManagerKey);
  // Called for its subscription only, the result is not used. Without it, the list would keep the
  // old festivals until something else drew it again.
  useNotifier(holidays.revision);
  const festivals = upcomingFestivals(holidays.calendar, useToday());
  if (festivals.length === 0) {
    // The page opener is looked up when the button is pressed, not while drawing.
    const openSettings = () => services.get(pageOpenerKey).open(settingsPageKey, 'festivals');
    const manage = { label: '节日管理', run: openSettings };
    return <EmptyState icon={CalendarMonthOutlined} text="未来一年暂无节日" action={manage} />;
  }
  return (
    <DayList label="节日">
      {festivals.map(({ holiday, date, days }) => (
        <li key={date.epochDay}>
          <SpecialDayListCard
            date={date}
            title={holiday.name}
            subtitle={holidayRuleText(holiday)}
            accentColor={festivalColor}
            days={days}
            onClick={() => openEncyclopedia(services, festivalEntry(holiday.name))}
          />
        </li>
      ))}
    </DayList>
  );
}
