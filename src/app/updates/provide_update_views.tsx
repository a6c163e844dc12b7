import type { Services } from '../../app_state/services.ts';
import { isTypingKey } from '../../ui_common/dialogs/when_undisturbed.ts';
import { upgradeDialogKey } from './upgrade_dialog_key.ts';

const typedIn = 'input:not([type="checkbox"], [type="radio"]), textarea, [contenteditable="true"]';

export function provideUpdateViews(services: Services): void {
  services.provide(isTypingKey, () => document.activeElement?.matches(typedIn) === true);
  services.provide(upgradeDialogKey, async offer =>
    (await import('./upgrade_dialog.tsx')).showUpgradeDialog(services, offer),
  );
}
