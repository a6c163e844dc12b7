import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { soundsKey } from '../../app_state/sounds.ts';
import { completionSoundAsset } from './completion_sounds.ts';

/** Fetches the sound at the start and after another choice, so that the next tick sounds at once. */
export async function warmUpCompletionSound(services: Services): Promise<void> {
  const asset = completionSoundAsset(services.get(appSettingsKey).todoCompletionSound);
  if (asset) await services.find(soundsKey)?.prepare(asset);
}

/** Plays the sound of a tick. With `isSample` it is heard also while it is switched off. */
export function playCompletionSound(services: Services, { isSample = false } = {}): void {
  const { todoCompletionSoundEnabled, todoCompletionSound } = services.get(appSettingsKey);
  const asset = completionSoundAsset(todoCompletionSound);
  if (asset && (isSample || todoCompletionSoundEnabled)) services.find(soundsKey)?.play(asset);
}
