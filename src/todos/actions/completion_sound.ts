import click from '../../../assets/sounds/todo/click.ogg?url';
import correct from '../../../assets/sounds/todo/correct.ogg?url';
import ding from '../../../assets/sounds/todo/ding.ogg?url';
import notification from '../../../assets/sounds/todo/notification.ogg?url';
import success from '../../../assets/sounds/todo/success.ogg?url';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { soundsKey } from '../../app_state/sounds.ts';

const assets = new Map(Object.entries({ success, notification, ding, correct, click }));

/** Null for "none", and for a sound of the user's own. */
export function completionSoundAsset(name: string): string | null {
  return assets.get(name) ?? null;
}

/** At the start and after another choice, so that the next tick sounds at once. */
export async function warmUpCompletionSound(services: Services): Promise<void> {
  const asset = completionSoundAsset(services.get(appSettingsKey).todoCompletionSound);
  if (asset) await services.find(soundsKey)?.prepare(asset);
}

export function playCompletionSound(services: Services): void {
  const { todoCompletionSoundEnabled, todoCompletionSound } = services.get(appSettingsKey);
  const asset = completionSoundAsset(todoCompletionSound);
  if (asset && todoCompletionSoundEnabled) services.find(soundsKey)?.play(asset);
}
