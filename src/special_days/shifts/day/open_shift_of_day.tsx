import type { Services } from '../../../app_state/services.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import type { HeldDay } from './open_day_shift_sheet.tsx';

/**
 * What a long press on a day of the calendar does: the shift of the day where a plan is shown, else an event. The sheet
 * is fetched when it is first asked for.
 */
export async function openShiftOfDay(services: Services, held: HeldDay): Promise<void> {
  if (!services.find(arrangeManagerKey)?.activePlan) {
    held.createEvent();
    return;
  }
  const { openDayShiftSheet } = await import('./open_day_shift_sheet.tsx');
  await openDayShiftSheet(services, held);
}
