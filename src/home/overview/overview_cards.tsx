/*
 * Maps each kind of card to the component that draws it and to the page it leads to.
 * `OverviewCardView` picks the entry by `card.kind` and gives it to the component as `info`. The
 * `open` functions keep no state: they work on the `ShownOnCard` that `OverviewPageState.open`
 * puts together from the services, the page opener, the card's date and its options. As the record
 * is typed over `OverviewCardKind`, a new kind does not compile until it has an entry.
 */
import { toolsPageKey } from '../../app_state/main_pages.ts';
import { almanacDetailPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { dateDetailsPageKey } from '../../calendar_ui/day/date_details_page_key.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey } from '../../special_days/festivals/festival_pages.ts';
import { shiftCalendarPageKey } from '../../special_days/shifts/shift_pages.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import type { ClockKind } from '../../tools/clocks/clock_options.ts';
import type { CardSize } from '../boards/card_size.ts';
import type { OverviewCardKind } from '../boards/overview_card_kinds.ts';
import { AlmanacBoardCard } from '../cards/days/almanac_board_card.tsx';
import { cardPlanKey, resolveCardPlan } from '../cards/days/card_plan.ts';
import { ClockBoardCard } from '../cards/days/clock_board_card.tsx';
import { MonthCalendarCard } from '../cards/days/month_calendar_card.tsx';
import { ProgressCard } from '../cards/days/progress_card.tsx';
import { ShiftScheduleCard } from '../cards/days/shift_schedule_card.tsx';
import { FestivalsCard, ImportantDaysCard } from '../cards/lists/important_days_card.tsx';
import { CourseListCard, TodoCard, TrackerCard } from '../cards/lists/item_cards.tsx';
import { NotesCard } from '../cards/lists/notes_card.tsx';
import { ToolsCard } from '../cards/lists/tools_card.tsx';
import { openWeather } from '../cards/weather/open_weather.ts';
import { WeatherCard } from '../cards/weather/weather_card.tsx';
import { AgendaOnBoard } from './agenda_on_board.tsx';
import {
  CreateNoteAction,
  OpenAgendaAction,
  OpenCalendarAction,
  OpenDatesAction,
  OpenTodosAction,
} from './card_actions.tsx';
import type { ShownOnCard } from './card_host.ts';
import { framed } from './card_on_board.tsx';
import { MottoOnBoard } from './motto_on_board.tsx';
import type { OverviewCardInfo } from './overview_card_info.tsx';

/**
 * Makes the `open` function of a tab. The id is fixed while the table is built, but `pages`
 * arrives only with the press. Where the page opener has no `openTab`, the press does nothing.
 */
const openTab =
  (id: string) =>
  ({ pages }: ShownOnCard) =>
    pages.openTab?.(id);

/**
 * Whether a card has room for a button that opens its page. All of a small card is one already, and on touch screens
 * its corner has no room for another.
 */
const hasRoomForButton = (size: CardSize, isTouch: boolean) => !(isTouch && size === 'small');

/**
 * What each card shows, and where it leads. `overviewCardKinds` has its name, its sizes and whether it has settings.
 */
export const overviewCards: Readonly<Record<OverviewCardKind, OverviewCardInfo>> = {
  calendar: {
    Card: framed(MonthCalendarCard),
    hasHeading: false,
    page: {
      // `date` is the day chosen on the card, or today if none is chosen, so it is never null
      // here. Where `openCalendarAtDate` is not set, the optional call is skipped and nothing
      // opens.
      open: ({ services, date }) => services.get(calendarPagesKey).openCalendarAtDate?.(date),
      Button: OpenCalendarAction,
      // Beside its month, the day itself leads to the calendar.
      hasButton: (size, isTouch) => size !== 'medium' && hasRoomForButton(size, isTouch),
    },
  },
  weather: {
    Card: framed(WeatherCard),
    hasHeading: false,
    // The whole card is a button, whatever its size.
    page: { open: ({ services }) => openWeather(services), hasButton: (_, isTouch) => !isTouch },
  },
  agenda: {
    Card: AgendaOnBoard,
    hasHeading: true,
    page: { open: openTab('calendar'), Button: OpenAgendaAction },
  },
  todo: {
    Card: framed(TodoCard),
    hasHeading: true,
    page: { open: openTab('todo'), Button: OpenTodosAction },
  },
  progress: {
    Card: framed(ProgressCard),
    hasHeading: false,
    page: {
      // Opens the chosen day, with today as the fallback. By `hasRoomForButton` a small card on a
      // touch screen gets no button, as `!(true && true)` is false; a medium one there, or a small
      // one without touch, does.
      open: ({ pages, date }) => pages.open(dateDetailsPageKey, date),
      hasButton: hasRoomForButton,
    },
  },
  motto: { Card: MottoOnBoard, hasHeading: false, page: null },
  dates: {
    Card: framed(ImportantDaysCard),
    hasHeading: false,
    page: { open: ({ pages }) => pages.open(specialDaysPageKey, 'countdown'), Button: OpenDatesAction },
  },
  notes: {
    Card: framed(NotesCard),
    hasHeading: false,
    page: { open: openTab('note') },
    FirstButton: CreateNoteAction,
  },
  course: { Card: framed(CourseListCard), hasHeading: true, page: { open: openTab('course') } },
  records: { Card: framed(TrackerCard), hasHeading: true, page: { open: openTab('record') } },
  tools: {
    Card: framed(ToolsCard),
    hasHeading: false,
    page: { open: ({ pages }) => pages.open(toolsPageKey) },
  },
  almanac: {
    Card: framed(AlmanacBoardCard),
    hasHeading: false,
    page: {
      open: ({ pages, date }) => pages.open(almanacDetailPageKey, date),
      hasButton: hasRoomForButton,
    },
  },
  arrange: {
    Card: framed(ShiftScheduleCard),
    hasHeading: false,
    page: {
      open({ services, pages, options }) {
        // The plan is resolved at the press, from the plans and the options of that moment, so a
        // change made since the card was drawn still counts.
        const plan = resolveCardPlan(services.get(arrangeManagerKey).plans, options, cardPlanKey(services));
        // Where no plan is found, `planId` is undefined and the page opens all the same.
        pages.open(shiftCalendarPageKey, { planId: plan?.id });
      },
      hasButton: hasRoomForButton,
    },
  },
  festivals: {
    Card: framed(FestivalsCard),
    hasHeading: false,
    page: { open: ({ pages }) => pages.open(holidayOverviewPageKey, 'festivals'), Button: OpenDatesAction },
  },
  flipClock: clock('flipClock'),
  analogClock: clock('analogClock'),
  worldClock: clock('worldClock'),
};

/**
 * Has to stay a function declaration: the table above calls it while the module loads, which works
 * only because declarations are hoisted. A `const` arrow function here would throw at that point.
 * Clocks lead to no page, hence the null.
 */
function clock(kind: ClockKind): OverviewCardInfo {
  // Made once for each clock, while the module loads. If it were made during a render, React would
  // see a new component type every time and mount the clock anew, losing its state.
  const Card = framed(props => <ClockBoardCard {...props} kind={kind} />);
  return { Card, hasHeading: false, page: null };
}
