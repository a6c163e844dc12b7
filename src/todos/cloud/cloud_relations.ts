import type { JsonObject } from '../../base/text/json_object.ts';
import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import {
  type PendingCloudRelations,
  readPendingRelations,
  type TodoRelations,
} from '../../events/model/pending_relations.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { isTipId } from '../changes/todo_edit.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import { inboxListId, type TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import type { TodoVersions } from './merge_todo.ts';
import { tagColorForName } from './tag_color.ts';

interface NamedTag {
  readonly id: string;
  readonly name: string;
}

type FoundRelations = TodoRelations & Pick<TodoItem, 'pendingCloudRelations'>;

type Found<Name extends keyof TodoRelations> = Pick<TodoRelations, Name> & {
  /** Names that could not be found for certain. */
  readonly pending: PendingCloudRelations;
};

/**
 * Translates between the list and tags of a todo and what the cloud calls them. Another device knows them by ids of its
 * own, and a todo may come before they do. Names help only where there is no id: they change, and devices that learn of
 * it in another order would find others.
 */
export class CloudRelations {
  constructor(
    private readonly todos: TodoManager,
    private readonly accounts: TodoAccountStore,
    private readonly tags: TodoTagManager,
  ) {}

  /** What the cloud calls the list and tags of a todo. Names that are not known here go back as they came. */
  namesOf({ listId, tagIds, pendingCloudRelations: pending }: TodoItem): JsonObject {
    const list = this.accounts.findTodoList(listId);
    const tags = tagIds.map(id => this.tags.findTag(id));
    const { tagIds: pendingIds, tagNames: pendingNames, ...pendingList } = pending;
    const hasTags = pendingIds !== undefined || pendingNames !== undefined;
    const hasList = Object.keys(pendingList).length > 0;
    // A tag that was made here may have got another id in the cloud since.
    const cloudIdOf = (id: string) => this.tags.findTag(id)?.cloudIdOrId() ?? id;
    const own = {
      tagIds: tagIds.map(cloudIdOf),
      listId: (list?.cloudIdOrId() ?? listId) || undefined,
      listName: list?.name,
      listRemoteId: list?.remoteId || undefined,
      tagNames: tags.length > 0 ? tags.map(tag => tag?.name ?? '') : undefined,
    };
    return {
      ...own,
      ...(hasList && { listId: undefined, listName: undefined, listRemoteId: undefined, ...pendingList }),
      ...(hasTags && { tagIds: pendingIds?.map(cloudIdOf), tagNames: pendingNames }),
    };
  }

  /** Name of the first tag, for readers that know only one. */
  tagNameOf({ tagIds, pendingCloudRelations: pending }: TodoItem): string {
    const [first] = [...namedTags(pending), ...tagIds.map(id => ({ id, name: '' }))];
    return first ? first.name || (this.tags.findTag(first.id)?.name ?? '') : '';
  }

  /** The list and tags that these names stand for, as far as they are known here. The rest stays pending. */
  find(named: PendingCloudRelations): FoundRelations {
    const list = this.findList(named);
    const tags = this.findTags(named);
    return {
      listId: list.listId,
      tagIds: tags.tagIds,
      pendingCloudRelations: { ...list.pending, ...tags.pending },
    };
  }

  /**
   * The list and tags of a todo that was changed here and elsewhere. They are compared by what the cloud calls them,
   * since some may be gone here, or have returned. `hasLostList`: the todo has only left its list because that was
   * deleted here.
   */
  merge({ mine, theirs, previous }: TodoVersions, hasLostList = false): FoundRelations {
    const namesIn = (todo: TodoItem) => readPendingRelations(this.namesOf(todo));
    const [own, other, former] = [namesIn(mine), namesIn(theirs), namesIn(previous)];
    const isMoved = own.listId !== former.listId && !(hasLostList && other.listId !== former.listId);
    const { tagNames, ...list } = isMoved ? own : other;
    const names = new Map([former, own, other].flatMap(namedTags).map(tag => [idOf(tag), tag.name]));
    const idsIn = (named: PendingCloudRelations) => namedTags(named).map(idOf);
    const tagIds = mergeStringLists(idsIn(former), idsIn(own), idsIn(other));
    return this.find({ ...list, tagIds, tagNames: tagIds.map(id => names.get(id) ?? '') });
  }

  /**
   * Looks again for lists and tags that were not there yet. A deleted one may come back at any time, and then has its
   * todos again.
   */
  async findAgain(): Promise<void> {
    const waiting = this.todos.todos.filter(({ pendingCloudRelations: named }) => !isEmpty(named));
    if (waiting.length === 0) return;
    for (const { pendingCloudRelations: named } of waiting) {
      if (!named.tagIds) for (const { name } of namedTags(named)) await this.addTag(name);
    }
    await this.changeTodos(todo => this.withFound(todo));
  }

  /** Moves todos to the inbox before their lists are deleted. Should a list return, so do they. */
  leaveLists(lists: ReadonlySet<TodoList>): Promise<void> {
    return this.changeTodos(todo => {
      const list = this.accounts.findTodoList(todo.listId);
      if (!list || !lists.has(list)) return todo;
      const { tagIds, tagNames, ...named } = readPendingRelations(this.namesOf(todo));
      const pendingCloudRelations = { ...todo.pendingCloudRelations, ...named };
      return todo.copyWith({ listId: inboxListId, pendingCloudRelations });
    });
  }

  leaveTags(tags: ReadonlySet<TodoTag>): Promise<void> {
    return this.changeTodos(todo => {
      const tagIds = todo.tagIds.filter(id => {
        const tag = this.tags.findTag(id);
        return !tag || !tags.has(tag);
      });
      if (tagIds.length === todo.tagIds.length) return todo;
      const { listId, listName, listRemoteId, ...named } = readPendingRelations(this.namesOf(todo));
      const pendingCloudRelations = { ...todo.pendingCloudRelations, ...named };
      return todo.copyWith({ tagIds, pendingCloudRelations });
    });
  }

  /** Whether somebody has put a todo into the list here of which nobody else knows yet. */
  holdsUnsent({ id }: TodoList): boolean {
    return this.todos.todos.some(
      todo => todo.needsCloudSync && this.accounts.findTodoList(todo.listId)?.id === id,
    );
  }

  /** Ids of all lists and tags that todos name, be they here or not. */
  namedIds(): { readonly lists: ReadonlySet<string>; readonly tags: ReadonlySet<string> } {
    const own = this.todos.todos.filter(({ id }) => !isTipId(id));
    const pending = own.map(({ pendingCloudRelations: named }) => named);
    return {
      lists: new Set([...own.map(({ listId }) => listId), ...pending.flatMap(({ listId }) => listId ?? [])]),
      tags: new Set([...own, ...pending].flatMap(({ tagIds }) => tagIds ?? [])),
    };
  }

  lacksLists(): boolean {
    return this.someTodo(
      ({ listId, pendingCloudRelations: { listName, listRemoteId, ...named } }) =>
        (listId !== '' && !this.accounts.findTodoList(listId)) ||
        (named.listId ?? listName ?? listRemoteId) !== undefined,
    );
  }

  lacksTags(): boolean {
    return this.someTodo(
      ({ tagIds, pendingCloudRelations: named }) =>
        tagIds.some(id => !this.tags.findTag(id)) || (named.tagIds ?? named.tagNames) !== undefined,
    );
  }

  private someTodo(lacksSome: (todo: TodoItem) => boolean): boolean {
    return this.todos.todos.some(todo => !todo.needsCloudSync && lacksSome(todo));
  }

  private changeTodos(change: (todo: TodoItem) => TodoItem): Promise<void> {
    return this.todos.change(edit => {
      for (const { id } of this.todos.todos) edit.updateTodo(id, change, { sync: false, touch: false });
    });
  }

  /**
   * Adds a tag that an earlier version has named without storing it anywhere. Once it has an id, other devices need the
   * tag to find it.
   */
  private async addTag(name: string): Promise<void> {
    const id = `auto_tag_${crypto.randomUUID()}`;
    await this.tags.addTag(new TodoTag({ id, name, color: tagColorForName(name) }));
  }

  private withFound(todo: TodoItem): TodoItem {
    const { pendingCloudRelations: named } = todo;
    if (isEmpty(named)) return todo;
    const { tagIds: namedIds, tagNames, ...namedList } = named;
    const list = this.findList(named);
    const tags = this.findTags(named);
    const found = {
      listId: isEmpty(namedList) ? todo.listId : list.listId,
      tagIds: (namedIds ?? tagNames) === undefined ? todo.tagIds : tags.tagIds,
      pendingCloudRelations: { ...list.pending, ...tags.pending },
    };
    const { listId, tagIds, pendingCloudRelations } = todo;
    const isSame = JSON.stringify(found) === JSON.stringify({ listId, tagIds, pendingCloudRelations });
    return isSame ? todo : todo.copyWith(found);
  }

  private findList(named: PendingCloudRelations): Found<'listId'> {
    const { listId: id = '', listRemoteId: remoteId = '', listName: name = '' } = named;
    const lists = this.accounts.allTodoLists;
    const known = remoteId ? lists.find(list => list.remoteId === remoteId) : this.accounts.findTodoList(id);
    if (known) return { listId: known.id, pending: {} };
    if (id === '' && remoteId === '') {
      const namesake = lists.find(list => name !== '' && list.name === name);
      if (namesake || name === '') return { listId: namesake?.id ?? inboxListId, pending: {} };
    }
    return {
      listId: this.accounts.findTodoList(id)?.id ?? inboxListId,
      pending: {
        ...(id && { listId: id }),
        ...(name && { listName: name }),
        ...(remoteId && { listRemoteId: remoteId }),
      },
    };
  }

  private findTags(named: PendingCloudRelations): Found<'tagIds'> {
    const { tagIds, tagNames } = named;
    const found = namedTags(named).map(({ id, name }) => {
      const isByName = id === '' || id.trim() === `legacy:${name}`;
      const namesake = isByName && this.tags.tags.find(tag => name !== '' && tag.name.trim() === name);
      return this.tags.findTag(id) ?? (namesake || null);
    });
    const isComplete = found.every(tag => tag !== null);
    return {
      tagIds: [...new Set(found.flatMap(tag => tag?.id ?? []))],
      pending: isComplete ? {} : { ...(tagIds && { tagIds }), ...(tagNames && { tagNames }) },
    };
  }
}

/** The tags that are named. What stands at the same place of both lists is one tag. */
function namedTags({ tagIds, tagNames }: PendingCloudRelations): readonly NamedTag[] {
  const tags = (tagIds ?? tagNames ?? []).map((_, place) => ({
    id: tagIds?.[place] ?? '',
    // No tag has blanks around its name: with them, none would be found.
    name: tagNames?.[place]?.trim() ?? '',
  }));
  return tags.filter(({ id, name }) => id !== '' || name !== '');
}

function idOf({ id, name }: NamedTag): string {
  return id || `legacy:${name}`;
}

function isEmpty(relations: PendingCloudRelations): boolean {
  return Object.keys(relations).length === 0;
}
