import { assistantEntryKey } from '../app_state/assistant_entry.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';

export function startAssistant(services: Services): FolderStart {
  services.provide(assistantEntryKey, { isOffered: new ValueNotifier(true), showAIPopover() {} });
  return {};
}
