import { type ComponentType, memo, useContext } from 'react';
import { DayAgendaList } from '../../calendar_ui/day/day_agenda_list.tsx';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { MonthCardKind } from '../boards/month_card_kinds.ts';
import type { CardProps } from '../cards/card_props.ts';
import { AlmanacBoardCard } from '../cards/days/almanac_board_card.tsx';
import { DateInfoCard } from '../cards/days/date_info_card.tsx';
import { TodoCard, UpcomingCard } from '../cards/lists/item_cards.tsx';
import { WeatherCard } from '../cards/weather/weather_card.tsx';
import { AllToolsCard } from './all_tools_card.tsx';
import { MonthCardsContext } from './month_cards_context.tsx';
import { useHasCard } from './use_has_card.tsx';

const fetchImportantDays = () => import('../cards/lists/important_days_card.tsx');

const ShownUpcomingCard = memo(UpcomingCard);
const ClockCard = fetchedPage(
  async () => (await import('../cards/days/clock_board_card.tsx')).ClockBoardCard,
);

/**
 * What each card shows. The cards of a new user come with the page, so that nothing moves. The others are fetched when
 * they are on the board.
 */
const bodies: Readonly<Record<MonthCardKind, ComponentType<CardProps>>> = {
  date: DateInfoCard,
  agenda: ({ date }) => <DayAgendaList date={date} isInCard />,
  almanac: props => <AlmanacBoardCard {...props} isUnbounded={props.size === 'large'} />,
  upcoming: Upcoming,
  weather: WeatherCard,
  tools: AllToolsCard,
  todo: props => <TodoCard {...props} isCompact />,
  dates: fetchedPage(async () => (await fetchImportantDays()).ImportantDaysCard),
  festivals: fetchedPage(async () => (await fetchImportantDays()).FestivalsCard),
  course: fetchedPage(async () => (await import('../cards/days/course_of_day_card.tsx')).CourseOfDayCard),
  calendar: fetchedPage(
    async () => (await import('../cards/days/month_calendar_card.tsx')).MonthCalendarCard,
  ),
  arrange: fetchedPage(async () => (await import('../cards/days/shift_schedule_card.tsx')).ShiftScheduleCard),
  progress: fetchedPage(async () => (await import('../cards/days/progress_card.tsx')).ProgressCard),
  motto: fetchedPage(async () => (await import('./turned_motto_card.tsx')).TurnedMottoCard),
  flipClock: props => <ClockCard {...props} kind="flipClock" />,
  analogClock: props => <ClockCard {...props} kind="analogClock" />,
  worldClock: props => <ClockCard {...props} kind="worldClock" />,
};

/** 近期事件. It begins tomorrow while 当日日程 shows today. */
function Upcoming(props: CardProps) {
  const isTodayChosen = useContext(MonthCardsContext)?.date.isSameDay(props.now) === true;
  return <ShownUpcomingCard {...props} isAfterToday={useHasCard('agenda') && isTodayChosen} />;
}

interface MonthCardBodyProps extends CardProps {
  readonly kind: MonthCardKind;
}

/** What a card shows. When another day is chosen, only those that show it are drawn again. */
export const MonthCardBody = memo(function MonthCardBody({ kind, ...props }: MonthCardBodyProps) {
  const Body = bodies[kind];
  return <Body {...props} />;
});
