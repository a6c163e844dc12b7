import { toolsPageKey } from '../../app_state/main_pages.ts';
import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { almanacDetailPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { dateDetailsPageKey } from '../../calendar_ui/day/date_details_page_key.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey } from '../../special_days/festivals/festival_pages.ts';
import { shiftCalendarPageKey } from '../../special_days/shifts/shift_pages.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import type { CardOptions } from '../../tools/clocks/clock_options.ts';
import type { OverviewCardKind } from '../boards/overview_card_kinds.ts';
import { cardPlanKey, resolveCardPlan } from '../cards/days/card_plan.ts';
import { openWeather } from '../cards/weather/open_weather.ts';

interface ShownOnCard {
  readonly services: Services;
  readonly pages: PageOpener;
  readonly date: DateTime;
  readonly options: CardOptions;
}

const tab = (id: string) => (card: ShownOnCard) => card.pages.openTab?.(id);

const targets: Readonly<Partial<Record<OverviewCardKind, (card: ShownOnCard) => void>>> = {
  calendar: ({ services, date }) => services.get(calendarPagesKey).openCalendarAtDate?.(date),
  weather: ({ services }) => openWeather(services),
  agenda: tab('calendar'),
  todo: tab('todo'),
  notes: tab('note'),
  course: tab('course'),
  records: tab('record'),
  progress: ({ pages, date }) => pages.open(dateDetailsPageKey, date),
  almanac: ({ pages, date }) => pages.open(almanacDetailPageKey, date),
  dates: ({ pages }) => pages.open(specialDaysPageKey, 'countdown'),
  festivals: ({ pages }) => pages.open(holidayOverviewPageKey, 'festivals'),
  tools: ({ pages }) => pages.open(toolsPageKey),
  arrange({ services, pages, options }) {
    const plan = resolveCardPlan(services.get(arrangeManagerKey).plans, options, cardPlanKey(services));
    pages.open(shiftCalendarPageKey, { planId: plan?.id });
  },
};

/** Leads to the page on which there is more of what a card shows. */
export function openWhatCardShows(
  services: Services,
  kind: OverviewCardKind,
  shown: Pick<ShownOnCard, 'date' | 'options'>,
): void {
  targets[kind]?.({ services, pages: services.get(pageOpenerKey), ...shown });
}
