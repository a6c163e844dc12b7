import type { Services } from '../../../app_state/services.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import type { HeldDay } from './open_day_shift_sheet.tsx';

/**
 * Answers a long press on a day of the calendar: where a plan is shown, the user can change the shift of the day, else
 * an event begins. The sheet is fetched when it is first needed.
 */
export async function openShiftOfDay(services: Services, held: HeldDay): Promise<void> {
  if (!services.find(arrangeManagerKey)?.activePlan) {
    held.createEvent();
    return;
  }
  const { openDayShiftSheet } = await import('./open_day_shift_sheet.tsx');
  await openDayShiftSheet(services, held);
}
