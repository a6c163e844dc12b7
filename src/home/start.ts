import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { whenForgotten } from '../app_state/when_forgotten.ts';
import { arrangedCardsKey } from '../calendar_ui/almanac_tab/arranged_cards.ts';
import { CardBoard, monthCardLayoutKey, overviewBoardKey } from './boards/card_board.ts';
import { monthBoardForm } from './boards/month_board_form.ts';
import { overviewBoardForm } from './boards/overview_board_form.ts';

export function startHome(services: Services): FolderStart {
  const { preferences } = services.get(deviceKey);
  const usage = services.get(usageEventsKey);
  const overview = new CardBoard(overviewBoardForm, preferences, usage);
  const month = new CardBoard(monthBoardForm, preferences, usage);
  services
    .provide(overviewBoardKey, overview)
    .provide(monthCardLayoutKey, month)
    .provide(arrangedCardsKey, month);
  for (const board of [overview, month]) whenForgotten(services, board, () => board.forgetDates());
  return { stores: [overview, month] };
}
