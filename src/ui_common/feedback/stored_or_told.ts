import { areLoaded, type DayStore } from '../../app_state/data_store.ts';
import type { Services } from '../../app_state/services.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { toastCenterKey } from './toast_center.ts';
import { writeFailureReason } from './write_failure_text.ts';

/**
 * Makes a change for which no form stays open. Null when nothing could be stored, which the user has been told; a
 * change that gives nothing gives true.
 */
export function storedOrTold(
  services: Services,
  change: () => Promise<void>,
  failure?: string,
): Promise<true | null>;
export function storedOrTold<T extends NonNullable<unknown>>(
  services: Services,
  change: () => Promise<T>,
  failure?: string,
): Promise<T | null>;
export async function storedOrTold(
  services: Services,
  change: () => Promise<unknown>,
  failure = '没有保存，请重试',
): Promise<unknown> {
  try {
    const outcome = await change();
    return outcome === undefined ? true : outcome;
  } catch (error) {
    tellNotStored(services, error, failure);
    return null;
  }
}

/**
 * Tells the user that a change failed, for whoever has more to do after that. Why the database refused something, the
 * store has told already.
 */
export function tellNotStored(services: Services, error: unknown, failure: string): void {
  if (error instanceof SqlError) return;
  const isRefused = error instanceof RefusedChangeError;
  if (!isRefused) console.error('[storedOrTold]', error);
  services.get(toastCenterKey).showErrorToast(isRefused ? error.message : failure);
}

/** Says what has failed, and why: "删除课程失败：存储空间不足". The message takes the place of the store's. */
export function tellWithReason(services: Services, error: unknown, failure: string): void {
  if (!(error instanceof SqlError)) console.error('[storedOrTold]', error);
  services.get(toastCenterKey).showErrorToast(`${failure}：${failureReason(error)}`);
}

export function failureReason(error: unknown): string {
  if (error instanceof SqlError) return writeFailureReason(error.kind);
  return error instanceof Error ? error.message : String(error);
}

/**
 * Waits until all is loaded, for what would show an empty list otherwise. False when not all can be read, which the
 * user has been told.
 */
export async function loadedOrTold(
  services: Services,
  store: Pick<DayStore, 'whenLoaded'>,
  failure: string,
): Promise<boolean> {
  const isLoaded = await areLoaded(store);
  if (!isLoaded) services.get(toastCenterKey).showErrorToast(failure);
  return isLoaded;
}
