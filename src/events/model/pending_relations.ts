import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { decodeText, textForm } from '../../base/text/stored_values.ts';

/**
 * The list and tags that the cloud names for a todo and that are not known here yet; they are sent back as they came.
 * What stands at the same place of both tag lists is one tag.
 */
export interface PendingCloudRelations {
  readonly listId?: string;
  readonly listName?: string;
  readonly listRemoteId?: string;
  readonly tagIds?: readonly string[];
  readonly tagNames?: readonly string[];
}

export interface TodoRelations {
  readonly listId: string;
  readonly tagIds: readonly string[];
}

interface KnownTag {
  readonly id: string;
  readonly name: string;
  cloudIdOrId(): string;
}

/** The tags on this device. */
export interface KnownTags {
  readonly tags: readonly KnownTag[];
  findTag(id: string): KnownTag | null;
}

const noTags: KnownTags = { tags: [], findTag: () => null };

/** What is left of the pending relations when the todo gets another list or other tags: the user's choice holds. */
export function reconcilePendingRelations(
  pending: PendingCloudRelations,
  before: TodoRelations,
  after: TodoRelations,
  known = noTags,
): PendingCloudRelations {
  const { tagIds, tagNames, ...list } = pending;
  const tagPlaces = tagIds ?? tagNames ?? [];
  const keptList = after.listId === before.listId ? list : {};
  if (tagPlaces.length === 0) return keptList;
  const removed = before.tagIds.filter(id => !after.tagIds.includes(id));
  const added = after.tagIds.filter(id => !before.tagIds.includes(id));
  if (removed.length === 0 && added.length === 0) {
    return { ...keptList, ...(tagIds && { tagIds }), ...(tagNames && { tagNames }) };
  }
  const kept = tagPlaces.flatMap((_, place) => {
    const [id, name] = [tagIds?.[place] ?? '', tagNames?.[place] ?? ''];
    const tag = known.findTag(id) ?? known.tags.find(({ name: other }) => name !== '' && other === name);
    if (removed.includes(id) || (tag && removed.includes(tag.id))) return [];
    return { id: id || (tag?.cloudIdOrId() ?? ''), name: name || (tag?.name ?? '') };
  });
  const gained = added.map(id => {
    const tag = known.findTag(id);
    return { id: tag?.cloudIdOrId() ?? id, name: tag?.name ?? '' };
  });
  const tags = [...kept, ...gained.filter(({ id }) => !kept.some(tag => tag.id === id))];
  return {
    ...keptList,
    ...(tags.some(tag => tag.id) && { tagIds: tags.map(({ id, name }) => id || (name && `legacy:${name}`)) }),
    ...(tags.some(tag => tag.name) && { tagNames: tags.map(tag => tag.name) }),
  };
}

export function readPendingRelations(value: unknown): PendingCloudRelations {
  const json = decodeText(value) ?? {};
  if (!isJsonObject(json)) throw new FormatError('待办关联数据格式无效');
  const { listId, listName, listRemoteId, tagIds, tagNames } = json;
  return {
    ...(typeof listId === 'string' && { listId }),
    ...(typeof listName === 'string' && { listName }),
    ...(typeof listRemoteId === 'string' && { listRemoteId }),
    ...(Array.isArray(tagIds) && { tagIds: tagIds.map(id => textForm(id) ?? '') }),
    ...(Array.isArray(tagNames) && { tagNames: tagNames.map(name => textForm(name) ?? '') }),
  };
}
