import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import { readAhead } from '../events/range/read_ahead.ts';
import { dayChangesKey } from '../storage/day_changes.ts';
import { changeNote } from './attributes/change_note.ts';
import { openNote } from './editor/open_note_page.ts';
import { takeUpDrafts } from './editor/take_up_drafts.ts';
import { createActionsKey } from './page/create_actions.ts';
import { NoteItemSource } from './store/note_item_source.ts';
import { NoteManager, noteManagerKey } from './store/note_manager.ts';

export function startNotes(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const startedAt = device.clock.instant;
  const notes = new NoteManager({
    device,
    settings: services.get(appSettingsKey),
    days: services.get(dayChangesKey),
    effects: services.get(changeEffectsKey),
    usage: services.get(usageEventsKey),
  });
  services.provide(noteManagerKey, notes);
  services.provide(createActionsKey, { note: null });
  const items = new NoteItemSource(notes, {
    open: id => void openNote(services, id),
    change: (id, fields) => changeNote(services, id, fields),
  });
  services.get(agendaItemsKey).addSource(readAhead(notes, items));
  return {
    dayStores: [notes],
    afterwards: [
      { label: 'NoteDrafts', run: () => takeUpDrafts(services, startedAt) },
      { label: 'NoteSearch', run: () => notes.prepareSearch() },
    ],
  };
}
