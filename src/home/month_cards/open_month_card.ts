import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { almanacDetailPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { upcomingPageKey } from '../../calendar_ui/coming/upcoming_page_key.ts';
import { dateDetailsPageKey } from '../../calendar_ui/day/date_details_page_key.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey } from '../../special_days/festivals/festival_pages.ts';
import { shiftCalendarPageKey } from '../../special_days/shifts/shift_pages.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { type MonthCardItem, monthCardLayoutKey } from '../boards/card_board.ts';
import type { MonthCardKind } from '../boards/month_card_kinds.ts';
import { cardPlanKey, resolveCardPlan } from '../cards/days/card_plan.ts';
import { openWeather } from '../cards/weather/open_weather.ts';

type Open = (pages: PageOpener, date: DateTime) => void;

const openDay: Open = (pages, date) => pages.open(dateDetailsPageKey, date);

const ways: Partial<Record<MonthCardKind, Open>> = {
  date: openDay,
  progress: openDay,
  almanac: (pages, date) => pages.open(almanacDetailPageKey, date),
  upcoming: pages => pages.open(upcomingPageKey),
  todo: pages => pages.openTab?.('todo'),
  course: pages => pages.openTab?.('course'),
  dates: pages => pages.open(specialDaysPageKey, 'countdown'),
  festivals: pages => pages.open(holidayOverviewPageKey, 'festivals'),
};

/** Opens what the whole card stands for, on its day. */
export function openMonthCard(services: Services, card: MonthCardItem, date: DateTime): void {
  const board = services.get(monthCardLayoutKey);
  const pages = services.get(pageOpenerKey);
  board.report('open', card);
  if (card.kind === 'arrange') {
    const { plans } = services.get(arrangeManagerKey);
    const plan = resolveCardPlan(plans, board.optionsOf(card), cardPlanKey(services));
    pages.open(shiftCalendarPageKey, { planId: plan?.id });
  } else if (card.kind === 'weather') {
    openWeather(services);
  } else {
    ways[card.kind]?.(pages, date);
  }
}
