/*
 * Sets up editing at the start of the app: one `FormDrafts` is provided as a service, joined to
 * the account data and returned as a store, next to the `ItemEditors` that opens forms.
 */
import { deviceKey } from '../app_state/device_services.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { accountDataKey } from '../cloud/session/sign_out/account_data.ts';
import { itemEditorKey } from '../events/operations/item_editor.ts';
import { FormDrafts, formDraftsKey } from '../form_parts/drafts/form_drafts.ts';
import { ItemEditors } from './open/item_editors.ts';

export function startEditing(services: Services): FolderStart {
  const { preferences, clock } = services.get(deviceKey);
  const drafts = new FormDrafts(preferences, clock);
  services.provide(formDraftsKey, drafts).provide(itemEditorKey, new ItemEditors(services));
  // Looked up just once, here. Without an account data service the drafts are simply not joined.
  services.find(accountDataKey)?.join('清理未保存的内容', {
    rest: () => drafts.rest(),
    takeIn: resting => drafts.takeIn(resting),
    remove: () => drafts.forgetAll(),
  });
  return { stores: [drafts] };
}
