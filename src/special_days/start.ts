/*
 * Starts the shifts and passes on their stores and later tasks unchanged.
 */
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { startShifts } from './shifts/start_shifts.ts';

export function startSpecialDays(services: Services): FolderStart {
  return startShifts(services);
}
