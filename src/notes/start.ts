/*
 * Sets up notes when the app starts: makes the manager, offers it to the other services, and ties
 * it to sync, settings, the calendar and the notices. The manager is provided first, since what
 * follows works with it or looks it up. Work that needs the app running is left to the started
 * moments, and joining the cloud is handed back as a later step. The rest of the program reaches
 * notes through the keys that are provided here.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { dataNoticesKey } from '../app_state/data_notices.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { cloudEngineKey } from '../cloud/cloud_engine.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { accountDataKey } from '../cloud/session/sign_out/account_data.ts';
import { userManagerKey } from '../cloud/session/user_manager.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import { readAhead } from '../events/range/read_ahead.ts';
import { noteGroupsKey } from '../groups/store/entity_group_store.ts';
import { dayChangesKey } from '../storage/day_changes.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import { changeNoteFields } from './attributes/change_note_fields.ts';
import { openNote } from './editor/open_note_page.ts';
import { takeUpDrafts } from './editor/take_up_drafts.ts';
import { createActionsKey } from './page/create_actions.ts';
import type { NoteDrafts } from './store/note_drafts.ts';
import { NoteItemSource } from './store/note_item_source.ts';
import { NoteManager, noteManagerKey } from './store/note_manager.ts';
import { openNoteEditorsKey } from './store/open_note_editors.ts';
import { syncedNotes } from './store/synced_notes.ts';

export function startNotes(services: Services): FolderStart {
  const device = services.get(deviceKey);
  // Taken before anything else is set up. takeUpDrafts runs only later, and with this instant it
  // can tell notes of earlier runs from those made since.
  const startedAt = device.clock.instant;
  const settings = services.get(appSettingsKey);
  const notes = new NoteManager({
    device,
    settings,
    days: services.get(dayChangesKey),
    effects: services.get(changeEffectsKey),
    usage: services.get(usageEventsKey),
  });
  services.provide(noteManagerKey, notes).provide(openNoteEditorsKey, notes.editors);
  const joinCloud = startSync(services, notes);
  services.find(accountDataKey)?.join('清理便签草稿', {
    rest: () => notes.drafts.rest(),
    takeIn: resting => notes.drafts.takeIn(resting),
  });
  tellOfDamagedDrafts(services, notes.drafts);
  followSortMode(settings, notes);
  // Stays null until a notes page starts and puts its own createNote here; the page sets it back
  // to null when it goes.
  services.provide(createActionsKey, { note: null });
  const items = new NoteItemSource(notes, {
    open: id => void openNote(services, id),
    change: (id, fields) => changeNoteFields(services, id, fields),
  });
  services.get(agendaItemsKey).addSource(readAhead(notes, items));
  const moments = services.get(appMomentsKey);
  moments.join('NoteDrafts', { started: () => takeUpDrafts(services, startedAt) });
  moments.join('NoteSearch', { started: () => notes.prepareSearch() });
  // The manager is handed back as a store of days, and the cloud part under its own label, to be
  // run after this function has returned.
  return { dayStores: [notes], later: [{ label: 'CloudNotes', run: joinCloud }] };
}

/** Lets changes of notes be sent. The result joins the cloud, which is done later. */
function startSync(services: Services, notes: NoteManager): () => Promise<void> {
  const queue = services.get(syncQueueManagerKey);
  const engine = services.get(cloudEngineKey);
  const groups = services.get(noteGroupsKey);
  const synced = syncedNotes(notes, groups, queue);
  // Empty until readOwnId is through, and for good if there is no user manager or the reading
  // fails. The cloud part gets a function rather than the value, so it sees the id as soon as it
  // is known.
  let ownId = '';
  const readOwnId = async () => {
    await notes.whenLoaded();
    ownId = (await services.find(userManagerKey)?.api.getDeviceId()) ?? '';
  };
  readOwnId().catch(error => console.error('[CloudNotes]', error));
  // The queue learns of notes at once, the engine only when the returned function runs. Changes
  // made in between thus already have their kind in the queue.
  queue.addKind(synced);
  notes.editors.releases.listen(async () => {
    // A note listed as outdated still lacks something from the cloud. If one is left after the
    // first pull, a second follows; this handler does not go on beyond that.
    await engine.pullAll();
    // That pull may have been under way, and past this note.
    if (notes.editors.outdated.size > 0) await engine.pullAll();
  });
  return async () => {
    // Imported only here, so the cloud code for notes is not loaded until this step runs.
    const { cloudNotes } = await import('./cloud/cloud_notes.ts');
    const tellOfOther = (title: string) =>
      services.get(toastCenterKey).showToast(`有一行在两台设备上都改过，另一台设备写的保留为「${title}」`);
    engine.addKind(cloudNotes({ notes, groups, synced, queue, deviceId: () => ownId, tellOfOther }));
  };
}

function followSortMode(settings: AppSettings, notes: NoteManager): void {
  // The last mode seen. The listener hears of every setting, the width of the list among them, and
  // without this comparison each such change would sort the notes again.
  let { noteSortMode } = settings;
  settings.settingsChanges.listen(() => {
    if (settings.noteSortMode === noteSortMode) return;
    noteSortMode = settings.noteSortMode;
    notes.onSortModeChanged();
  });
}

function tellOfDamagedDrafts(services: Services, { damaged }: NoteDrafts): void {
  damaged.listen(() => {
    // All damaged drafts are told of in one text. A single one is named, as 便签「买菜」, or 便签「无标题」
    // without a title; three become 3 条便签.
    const [first, ...others] = damaged.value;
    const name = others.length > 0 ? `${damaged.value.length} 条便签` : `便签「${first?.title || '无标题'}」`;
    const text = `${name}最后的修改已损坏，无法恢复，便签保持原样。损坏的文件保留在本机`;
    services.get(dataNoticesKey).tell('noteDrafts', text);
  });
}
