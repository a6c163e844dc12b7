import click from '../../../assets/sounds/todo/click.ogg?url';
import correct from '../../../assets/sounds/todo/correct.ogg?url';
import ding from '../../../assets/sounds/todo/ding.ogg?url';
import notification from '../../../assets/sounds/todo/notification.ogg?url';
import success from '../../../assets/sounds/todo/success.ogg?url';

const assets = new Map(Object.entries({ success, notification, ding, correct, click }));

/** The sound that is heard when a todo is ticked. Null for "none", and for a sound of the user's own. */
export function completionSoundAsset(name: string): string | null {
  return assets.get(name) ?? null;
}
