import type { Services } from '../../app_state/services.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import type { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { tickedItems } from '../items/ticked_items.ts';
import { sameRecordName } from './record_names.ts';
import { rememberLocalData } from './remember_local_data.ts';

export type RecordDraftsCard = ChatCard<ContentOf<'recordListImport'>>;

export function chosenDrafts({ records, ...ticks }: ContentOf<'recordListImport'>): readonly TrackerRecord[] {
  return tickedItems({ ...ticks, items: records });
}

/** The amount of a record. One without a number only says that something was done. */
export function amountText({ value, unit }: TrackerRecord): string {
  return value === '' ? '打卡' : value + unit;
}

/** Takes over a proposed record that was changed in its form. After the import nothing changes any more. */
export function replaceDraft(card: RecordDraftsCard, id: string, changed: TrackerRecord): void {
  const { records, isDone } = card.content;
  const draft = changed.copyWith({ id });
  if (!isDone) card.change({ records: records.map(record => (record.id === id ? draft : record)) });
}

/** Stores all ticked records, or none when one fails: then the user can try again. */
export function importRecordDrafts(services: Services, card: RecordDraftsCard): Promise<void> {
  return card.run(async () => {
    const chosen = chosenDrafts(card.content);
    if (card.content.isDone || chosen.length === 0) return;
    const trackers = services.get(recordManagerKey);
    const stored = await storedOrTold(services, () =>
      trackers.change(edit =>
        chosen.map(draft => {
          const names = trackers.categories.map(({ name }) => name);
          const name = sameRecordName(draft.name, names) ?? draft.name;
          // A new tracker whose first record has no number only counts how often something is done.
          if (draft.value === '' && !trackers.hasRecordsOrCategory(name)) {
            edit.changeCategory(name, item => item.copyWith({ isCheckIn: true }));
          }
          return edit.createRecord(draft.copyWith({ name }));
        }),
      ),
    );
    if (!stored) return;
    card.change({ isDone: true });
    rememberLocalData(services, card.memory, stored, 'create_record');
    services.get(toastCenterKey).showSuccessToast(`已成功导入${stored.length}条追踪记录`);
    card.addMessage({ kind: 'navLink', text: '去看看追踪', link: { destination: 'record' } });
  });
}
