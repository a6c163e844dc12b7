import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { CloudKind, PulledEdit, PulledRow } from '../../cloud/cloud_kind.ts';
import { mergeFields } from '../../cloud/pull/apply_rows.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import { categoryFromRow, categoryToCloud } from '../data/category_forms.ts';
import { mergeCategories } from '../data/merge_categories.ts';
import { isAwaited, isLeft, leftItem } from '../data/missing_items.ts';
import { RecordCategory } from '../data/record_category.ts';
import type { RecordEdit } from '../data/record_edit.ts';
import type { RecordManager } from '../data/record_manager.ts';

interface CloudItemNeeds {
  readonly trackers: RecordManager;
  readonly groups: EntityGroupStore;
  readonly tags: EntityGroupStore;
  readonly synced: SyncedKind<RecordCategory>;
}

/**
 * How tracker items go to the cloud and come back. All devices know each by its name: two that make the same one share
 * it.
 */
export function cloudRecordCategories(needs: CloudItemNeeds): CloudKind<RecordCategory> {
  const { trackers, groups, tags, synced } = needs;
  /** Names of items that the cloud has as deleted. */
  const deleted = new Set<string>();
  const known = { ...categoryToCloud(new RecordCategory({ name: '' })), remote_id: '' };
  const kind: CloudKind<RecordCategory> = {
    entityType: 'recordCategory',
    label: '记录分类',
    after: ['recordGroup', 'recordTag'],
    together: [
      ['group_uuid', 'group_updated_at'],
      ['tag', 'tag_uuid', 'tag_updated_at'],
    ],
    toPushItem(item) {
      const data = {
        ...categoryToCloud(item),
        tag: trackers.tagNameOf(item),
        tag_uuid: tags.nearestLiveGroup(item.tagUuid),
        group_uuid: groups.nearestLiveGroup(item.groupUuid),
      };
      const { name, unknownCloudFields } = item;
      return { clientId: name, userData: name, data: withUnknownFields(data, unknownCloudFields) };
    },
    toDeletion: name => ({ clientId: name, data: { name } }),
    withRemoteId: (item, remoteId) => item.copyWith({ remoteId }),
    fromRow(row, present) {
      const data: JsonObject = isJsonObject(row.data) ? row.data : {};
      if (!data.name) throw new Error('记录分类名称为空');
      const item = categoryFromRow({ ...data, id: null, remote_id: row.id });
      return item.copyWith({
        id: present?.id,
        syncedAt: item.updatedAt,
        isCheckIn: item.isCheckIn || (data.is_check_in === undefined && hasOnlyTicks(trackers, item)),
        unknownCloudFields: unknownFieldsOf(data, known),
      });
    },
    change: work => trackers.change(edit => work(pulledItems(trackers, edit, deleted))),
    merge({ mine, theirs, previous }) {
      // An item that was made anew under the name of the deleted one stays.
      if (!theirs) return mine.remoteId === '' ? mine : null;
      if (previous) return mergeFields(kind, synced, { mine, theirs, previous });
      // The item was made on both devices, or nobody knows what was changed here: what either has holds, above all a
      // lock.
      const { id, name } = mine;
      const both = mergeCategories(name, [mine, theirs], trackers.recordsOfName(name));
      return both.copyWith({ id, remoteId: theirs.remoteId });
    },
    lacksSome: () => trackers.categories.some(({ name }) => lacksItem(trackers.storedCategories(name))),
    async afterPull({ whole, incomplete }) {
      // Whether an item is still needed is known once its records are here.
      if (incomplete.has('record')) return;
      await settleItems(trackers, name => whole.has('recordCategory') && !deleted.has(name));
    },
  };
  return kind;
}

function pulledItems(
  trackers: RecordManager,
  edit: RecordEdit,
  deleted: Set<string>,
): PulledEdit<RecordCategory> {
  const nameById = new Map(trackers.allStoredCategories.map(({ remoteId, name }) => [remoteId, name]));
  const remove = (item: RecordCategory) => {
    if (trackers.recordsOfName(item.name).length > 0) edit.putCategory(leftItem(item));
    else edit.removeCategory(item);
  };
  return {
    find(row) {
      const stored = edit.storedCategories(nameById.get(row.id) ?? '').find(item => item.remoteId === row.id);
      const name = nameOf(row);
      const namesake = edit.storedCategories(name).find(item => item.name === name);
      // A deletion does not mean an item of that name that the cloud has under another id.
      const isMeant = !row.isDeleted || namesake?.remoteId === '';
      return stored ?? (isMeant ? namesake : null) ?? null;
    },
    put(item, present, isUnsent) {
      deleted.delete(item.name);
      const isRenamed = present !== null && present.name !== item.name;
      if (isRenamed) remove(present);
      const namesake = edit.storedCategories(item.name).find(({ name }) => name === item.name);
      const known = isRenamed ? namesake : present;
      const whole = known ? withLostParts(item, known) : item;
      const isNewer = isUnsent || whole !== item;
      for (const other of edit.storedCategories(item.name)) if (isAwaited(other)) edit.removeCategory(other);
      const syncedAt = Math.max(item.updatedAt, isNewer ? (present?.updatedAt ?? 0) : 0);
      edit.putCategory(
        whole.copyWith({ id: known?.id ?? '', updatedAt: isNewer ? syncedAt + 1 : syncedAt, syncedAt }),
        { sync: isNewer && !isUnsent },
      );
    },
    remove(row, present) {
      deleted.add(nameOf(row));
      if (present && !isAwaited(present)) remove(present);
    },
  };
}

/**
 * Fills in what the cloud has lost of an item. Some versions know nothing of looks, groups and tags, or have held back
 * an older one.
 */
function withLostParts(item: RecordCategory, known: RecordCategory): RecordCategory {
  const { iconCodePoint, colorValue, groupUuid, groupUpdatedAt, tag, tagUuid, tagUpdatedAt } = known;
  const lost = {
    ...(item.iconCodePoint === 0 && iconCodePoint !== 0 && { iconCodePoint }),
    ...(item.colorValue === 0 && colorValue !== 0 && { colorValue }),
    ...(item.groupUpdatedAt < groupUpdatedAt && { groupUuid, groupUpdatedAt }),
    ...(item.tagUpdatedAt < tagUpdatedAt && { tag, tagUuid, tagUpdatedAt }),
  };
  return Object.keys(lost).length > 0 ? item.copyWith(lost) : item;
}

function nameOf({ data, userData, clientId }: PulledRow): string {
  return (isJsonObject(data) && textForm(data.name)) || userData || clientId;
}

/** Whether the records only say that it happened: earlier versions did not tell what an item is for. */
function hasOnlyTicks(trackers: RecordManager, { name }: RecordCategory): boolean {
  const records = trackers.recordsOfName(name).filter(record => record.name === name);
  return records.length > 0 && records.every(({ type, value }) => type === '' && value === '');
}

function lacksItem(stored: readonly RecordCategory[]): boolean {
  return stored.length === 0 || stored.some(isAwaited);
}

/**
 * Decides which items stay. Records keep their item alive: one that was deleted elsewhere goes up again for them, from
 * whoever has it as it was; one that the cloud never had is made anew.
 */
function settleItems(trackers: RecordManager, isNowhere: (name: string) => boolean): Promise<void> {
  return trackers.change(edit => {
    for (const { name } of trackers.categories) {
      const stored = trackers.storedCategories(name);
      const isInUse = trackers.recordsOfName(name).length > 0;
      for (const item of stored) {
        const isLost = isLeft(item) || isAwaited(item);
        if (isLost && !isInUse) edit.removeCategory(item);
        else if (isLeft(item)) edit.putCategory(item.copyWith({ syncedAt: 0 }), { sync: true });
        else if (isLost && isNowhere(name)) {
          edit.putCategory(new RecordCategory({ id: item.id, name }), { sync: true });
        }
      }
      if (stored.length === 0 && isNowhere(name)) edit.changeCategory(name, item => item);
    }
  });
}
