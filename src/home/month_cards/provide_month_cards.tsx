import { memo } from 'react';
import type { Services } from '../../app_state/services.ts';
import { dayCardsKey } from '../../calendar_ui/almanac_tab/cards_of_day.tsx';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';

/** Fetched after the month, which is seen first. */
const MonthCards = fetchedPage(async () => (await import('./month_cards_panel.tsx')).MonthCardsPanel);
export const fetchMonthCards = MonthCards.fetch;

export function provideMonthCards(services: Services): void {
  services.provide(dayCardsKey, memo(MonthCards));
}
