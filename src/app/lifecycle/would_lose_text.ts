import type { Services } from '../../app_state/services.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { openNoteEditorsKey } from '../../notes/store/open_note_editors.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';

/** Whether typed text would be lost with the window: there is no draft of it, or the disk did not take one. */
export function wouldLoseText(services: Services): boolean {
  return (
    services.get(presenterKey).holdsUnsavedText ||
    services.find(formDraftsKey)?.wouldBeLost === true ||
    services.find(openNoteEditorsKey)?.wouldBeLost === true
  );
}
