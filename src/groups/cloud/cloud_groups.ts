import { isJsonObject } from '../../base/text/json_object.ts';
import { type CloudKind, NotYetError, type PulledEdit, type PulledRow } from '../../cloud/cloud_kind.ts';
import { wireNameOf } from '../../cloud/sync_scopes.ts';
import type { EntityGroupStore, GroupEdit } from '../store/entity_group_store.ts';
import { defaultsKey, groupEntityStableKey, NoteGroupEntity } from '../store/group_entity.ts';

/** How groups of one kind, or tags, go to the cloud and come back. */
export function cloudGroups(groups: EntityGroupStore): CloudKind<NoteGroupEntity> {
  const { entityType, feature, title } = groups.kind;
  const toPushItem = (group: NoteGroupEntity, previous: NoteGroupEntity | null) => {
    const refusal = refusalOf(groups, group);
    if (refusal) throw new Error(refusal);
    const { stableKey, serverRevision } = group;
    const changedFields = [...changesOf(group, previous)].filter(name => name in group.data);
    const { name, ...unnamed } = group.data;
    const data = stableKey === defaultsKey && !groups.defaultNameSupported ? unnamed : group.data;
    return {
      clientId: stableKey,
      userData: stableKey,
      data: { ...data, schema_version: 1, base_revision: serverRevision, changed_fields: changedFields },
    };
  };
  return {
    entityType,
    label: feature === 'note' ? title : '追踪目录',
    toPushItem,
    // The group is sent along, so that a service that has lost it still learns what it was.
    toDeletion: (id, group) => (group ? toPushItem(group, null) : { clientId: id, data: null }),
    withRemoteId: (group, remoteId) => new NoteGroupEntity({ ...group, remoteId }),
    asChanged: (group, previous) => group.asChangedSince(previous),
    withAnswer(group, answer) {
      if (!groups.groupsSupported) throw new Error('服务器暂未确认支持分组颜色，修改已保留在本机');
      if (!Array.isArray(answer[`${wireNameOf(entityType)}_changes`])) {
        throw new Error('目录同步确认缺少目录变化');
      }
      return group;
    },
    fromRow(row) {
      const group = NoteGroupEntity.fromCloud(row);
      if (group.stableKey === defaultsKey && !groups.defaultColorSupported) {
        throw new Error('默认分组颜色尚未支持');
      }
      return group;
    },
    change: work => groups.mergePulled(edit => work(pulledGroups(groups, edit))),
    merge({ mine, theirs, previous }) {
      // A deletion made elsewhere holds: what lies in the group belongs to the one above by now.
      if (!theirs) return null;
      const dirtyFields = changesOf(mine, previous);
      const own = [...dirtyFields, 'operation_id'].filter(name => name in mine.data);
      return new NoteGroupEntity({
        ...theirs,
        data: { ...theirs.data, ...Object.fromEntries(own.map(name => [name, mine.data[name]])) },
        isDeleted: mine.isDeleted,
        dirtyFields,
      });
    },
    noteAnswer(answer) {
      const mark = (name: string) => answer[`${wireNameOf(entityType)}_${name}`];
      groups.groupsSupported =
        mark('schema_version') === 2 &&
        mark('membership_mode') === (feature === 'note' ? 'note' : 'record_category') &&
        mark('color_supported') === true;
      groups.defaultColorSupported = mark('default_color_supported') === true;
      groups.defaultNameSupported = mark('default_name_supported') === true;
    },
  };
}

/** The fields that were changed here. The order counts as one thing: who has moved a group has given a place to each. */
function changesOf(group: NoteGroupEntity, previous: NoteGroupEntity | null): ReadonlySet<string> {
  const order = group.dirtyFields.has('sort_order') ? ['sort_order'] : [];
  return new Set([...group.changedSince(previous), ...order]);
}

/** Why the service cannot keep the change, or null. Until it can, what the user has done stays here. */
function refusalOf(groups: EntityGroupStore, { stableKey, dirtyFields }: NoteGroupEntity): string | null {
  if (!groups.groupsSupported) return '服务器暂未确认支持目录及颜色，整理结果已保留在本机';
  if (stableKey !== defaultsKey) return null;
  if (!groups.defaultColorSupported) return '服务器暂未支持默认分组颜色，修改已保留在本机';
  const isRenamed = dirtyFields.has('name') && !groups.defaultNameSupported;
  return isRenamed ? '服务器暂未支持默认分组改名，修改已保留在本机' : null;
}

function pulledGroups({ groupsSupported }: EntityGroupStore, edit: GroupEdit): PulledEdit<NoteGroupEntity> {
  const take = (group: NoteGroupEntity) => {
    // Rows that put a note into a group are left out: the notes themselves say where they are.
    if (group.isGroup || group.stableKey === defaultsKey) edit.take(group);
  };
  return {
    find(row) {
      if (!groupsSupported) throw new NotYetError();
      return edit.find(keyOf(row));
    },
    put(group) {
      const stored = edit.find(group.stableKey);
      // The group was deleted here when nobody knew that the cloud had it: the cloud has yet to hear of that.
      const isUntold = stored?.isDeleted === true && stored.remoteId === '' && stored.dirtyFields.size > 0;
      if (isUntold) edit.save([group.deleted()]);
      else take(group);
    },
    /**
     * Keeps a deleted group as a mark, also where it is new: what lies in it finds the way to the group above through
     * it.
     */
    remove(row, present) {
      const data = isJsonObject(row.data) ? row.data : (present?.data ?? null);
      if (data) take(NoteGroupEntity.fromCloud({ ...row, data }));
    },
  };
}

function keyOf({ clientId, data }: PulledRow): string {
  return isJsonObject(data) ? groupEntityStableKey(data) : clientId;
}
