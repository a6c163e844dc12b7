/*
 * Lists the coming solar terms as cards, or an empty state when there are none. The list follows
 * from today's date alone, so it is worked out anew on each render with what useToday gives. Each
 * card takes its subtitle from the term's name, and the same name leads to the entry that a press
 * opens in the encyclopedia.
 */
import WbTwilightRounded from '@mui/icons-material/WbTwilightRounded';
import { useContext } from 'react';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { openEncyclopedia } from '../../../ui_common/links/encyclopedia.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useToday } from '../../../ui_common/state/use_today.tsx';
import { SpecialDayListCard } from '../../cards/special_day_list_card.tsx';
import { solarTermColor } from '../festival_color.ts';
import { upcomingSolarTerms } from './coming_days.ts';
import { DayList } from './day_list.tsx';
import { festivalEntry } from './festival_articles.ts';
import { solarTermDescription } from './solar_term_texts.ts';

/** The solar terms of the coming year. A press tells more about one. */
export function SolarTermsTab() {
  const services = useContext(ServicesContext);
  const terms = upcomingSolarTerms(useToday());
  // Stands after both hooks: React needs them to run in the same order on each render, also on one
  // that shows no list.
  if (terms.length === 0) return <EmptyState icon={WbTwilightRounded} text="暂无节气数据" />;
  return (
    <DayList label="节气">
      {terms.map(({ name, date, days }) => (
        <li key={date.epochDay}>
          <SpecialDayListCard
            date={date}
            title={name}
            subtitle={solarTermDescription(name)}
            subtitleMaxLines={2}
            accentColor={solarTermColor}
            days={days}
            onClick={() => openEncyclopedia(services, festivalEntry(name))}
          />
        </li>
      ))}
    </DayList>
  );
}
