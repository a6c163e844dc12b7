import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { CloudKind, PulledRow } from '../../cloud/cloud_kind.ts';
import { mergeFields } from '../../cloud/pull/apply_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { PlainEdit } from '../../storage/item_edit.ts';
import { TodoTag } from '../store/todo_tag.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import { cloudLabelData, unknownLabelFields } from './cloud_label_data.ts';
import type { CloudRelations } from './cloud_relations.ts';
import { PulledLabels } from './pulled_labels.ts';
import { tagColorForName } from './tag_color.ts';
import { tellOfDeletedStarters, tellOfUsedStarters } from './used_starters.ts';

const silently = { sync: false, touch: false };

interface CloudTagNeeds {
  readonly tags: TodoTagManager;
  readonly relations: CloudRelations;
  readonly synced: SyncedKind<TodoTag>;
  readonly queue: Pick<SyncQueueManager, 'waitingDeletion' | 'queue'>;
}

export function cloudTodoTags({ tags, relations, synced, queue }: CloudTagNeeds): CloudKind<TodoTag> {
  const kind: CloudKind<TodoTag> = {
    entityType: 'todoTag',
    label: '待办标签',
    byProducts: ['sortOrder'],
    toPushItem: tag => ({ clientId: tag.cloudIdOrId(), data: cloudLabelData(tag) }),
    toDeletion: (id, previous) => ({ clientId: previous?.cloudIdOrId() ?? id, data: null }),
    withRemoteId: (tag, remoteId) => tag.copyWith({ remoteId }),
    fromRow(row, present) {
      const data = readTagData(row);
      const tag = TodoTag.fromMap(data);
      return tag.copyWith({
        id: present?.id,
        cloudId: tag.id,
        remoteId: row.id,
        unknownCloudFields: unknownLabelFields(data, tag),
        // The cloud only has tags that somebody has touched.
        isSystem: false,
      });
    },
    async change(work) {
      const removed = await tags.change(edit => {
        const pulled = new PulledLabels({
          stored: tags.tags,
          edit,
          keyOf: ({ id }) => id,
          // A tag that came with the app is never taken for another one of its name, since all devices have it.
          isNamesake: (tag, data) =>
            tag.name === nameOf(data) &&
            !(isJsonObject(data) && 'id' in data && [tag.id, `${data.id}`].some(isBuiltIn)),
        });
        work(pulled);
        return pulled.removed;
      });
      if (removed.size > 0) await relations.leaveTags(removed);
      for (const tag of removed) if (tags.findTag(tag.id) === tag) await tags.deleteTag(tag.id, silently);
    },
    merge(versions) {
      const merged = mergeFields(kind, synced, versions);
      const { theirs } = versions;
      if (!theirs) return merged;
      const { cloudId, lastUsedAt } = theirs;
      const isUsedThere = lastUsedAt && merged.lastUsedAt?.isAfter(lastUsedAt) !== true;
      // Todos elsewhere name the tag by that id, also when it was made here, too.
      return merged.copyWith({ cloudId, ...(isUsedThere && { lastUsedAt }) });
    },
    lacksSome: () => relations.lacksTags(),
    async afterPull({ broughtBack, incomplete }) {
      const store = {
        entityType: 'todoTag',
        starters: tags.starters,
        find: (id: string) => tags.findTag(id),
        keyOf: ({ id }: TodoTag) => id,
        change: (work: (edit: PlainEdit<TodoTag>) => void) => tags.change(work),
      } as const;
      if (broughtBack.has('todoTag') && !incomplete.has('todoTag')) {
        await tellOfDeletedStarters(store, queue, tags.tags);
      }
      await tellOfUsedStarters(store, queue, relations.namedIds().tags);
    },
  };
  return kind;
}

function isBuiltIn(id: string): boolean {
  return id.startsWith('default_tag_');
}

/** The data of a tag. Earlier versions sent its name alone. */
function readTagData({ id, data }: PulledRow): JsonObject {
  if (data === null) throw new Error(`标签 remoteId=${id} 的数据为空或格式无效`);
  if (isJsonObject(data) && 'id' in data && 'name' in data) {
    if (data.id && data.name) return data;
    throw new Error('标签缺少 ID 或名称');
  }
  const name = nameOf(data);
  if (name === '') throw new Error(`标签 remoteId=${id} 缺少名称`);
  return { id: `tag_${id}`, name, color: tagColorForName(name) };
}

function nameOf(data: unknown): string {
  return textForm(isJsonObject(data) ? data.name : data) ?? '';
}
