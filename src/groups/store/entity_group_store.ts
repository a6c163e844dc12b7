import type { DayStore } from '../../app_state/data_store.ts';
import type { ChangeEffects, RecordChange } from '../../app_state/effects.ts';
import { ServiceKey } from '../../app_state/services.ts';
import { reportFeatureAction, type UsageEvents } from '../../app_state/usage_events.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Databases } from '../../platform/sqlite.ts';
import { deletedIds, type ItemChange, ItemEdit, savedItems } from '../../storage/item_edit.ts';
import { type RecordKind, RecordStore } from '../../storage/record_store.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { GroupDatabase } from './group_database.ts';
import {
  defaultsKey,
  isOpaqueColor,
  isValidEntityName,
  NoteGroupEntity,
  standardGroupColor,
} from './group_entity.ts';
import { GroupTree } from './group_tree.ts';

/** What is different about each store of groups. */
export interface GroupKind {
  readonly entityType: 'noteGroup' | 'recordGroup' | 'recordTag';
  readonly fileName: string;
  /** What is sorted into the groups: 便签. */
  readonly label: string;
  /** What the user calls these groups, such as 便签分组. */
  readonly title: string;
  readonly feature: 'note' | 'record';
}

interface GroupStoreNeeds {
  readonly databases: Databases;
  readonly effects: ChangeEffects;
  readonly usage: UsageEvents;
}

/** A name or colour that cannot be used. The message is for the user. */
export class GroupError extends Error {
  override readonly name = 'GroupError';
}

/** Changes of groups that are stored together. */
export class GroupEdit extends ItemEdit<NoteGroupEntity> {
  /** Name under which the usage reports count the change. Empty: not counted. */
  action = '';

  /** Whether the group exists. A deleted one stays stored. */
  override has({ id }: RecordChange): boolean {
    return this.current(id)?.isDeleted === false;
  }

  /** The group with the changes made so far, or null. */
  find(stableKey: string): NoteGroupEntity | null {
    return this.current(stableKey) ?? null;
  }

  /** Stores a group without telling the cloud, such as one that has come from there. */
  take(group: NoteGroupEntity): void {
    this.note(group.stableKey, group, false);
  }

  forget(stableKey: string): void {
    this.note(stableKey, null, false);
  }

  save(groups: readonly NoteGroupEntity[], action = ''): void {
    for (const group of groups) this.note(group.stableKey, group, true);
    this.action = action;
  }
}

/** Distance between the numbers that give groups their order, so that one can later come between two others. */
const orderStep = 1024;

/**
 * The groups of one kind. Changes run one after the other; memory follows when the database has them, so one that fails
 * changes nothing.
 */
export class EntityGroupStore extends GroupTree implements DayStore {
  readonly label: string;
  readonly contents: Readonly<Record<string, string>>;
  /** Rises with every change. */
  readonly revision = new RevisionCounter();
  /** Replaced by another object once the account's groups have left: what was begun before must not go on. */
  generation: object = {};
  /**
   * Whether the cloud has said that it keeps these groups. Until then they stay here, and so does what is in which of
   * them.
   */
  groupsSupported = false;
  defaultColorSupported = false;
  defaultNameSupported = false;

  private readonly database: GroupDatabase;
  private readonly store: RecordStore<GroupEdit>;

  constructor(
    readonly kind: GroupKind,
    private readonly needs: GroupStoreNeeds,
  ) {
    super();
    this.label = kind.fileName;
    this.contents = { [kind.fileName]: kind.title };
    this.database = new GroupDatabase(needs.databases, kind.fileName);
    this.store = new RecordStore(this.kindOfRecord(), needs);
  }

  get kindLabel(): string {
    return this.kind.label;
  }

  get isLoaded(): boolean {
    return this.store.isLoaded;
  }

  /** No group shows on the calendar: they are loaded behind the first page. */
  async loadDays(): Promise<void> {}

  load(): Promise<void> {
    return this.store.load();
  }

  whenLoaded(): Promise<void> {
    return this.store.whenLoaded();
  }

  finishWrites(): Promise<void> {
    return this.store.finishWrites();
  }

  /** Creates a group, last among those at the top, and gives its uuid. Two groups may have the same name. */
  createGroup(name: string, color: Color): Promise<string> {
    return this.change(edit => this.insertGroup(edit, name, color));
  }

  findOrCreateGroupByName(name: string): Promise<string> {
    return this.change(edit => {
      const present = this.groups.find(group => group.name === name.trim());
      return present?.uuid ?? this.insertGroup(edit, name, standardGroupColor);
    });
  }

  /** Changes name or colour; what is not given stays. Does nothing for a group that is gone meanwhile. */
  editGroup(uuid: string, name?: string, color?: Color): Promise<void> {
    return this.editGroups([uuid], name, color);
  }

  editGroups(uuids: Iterable<string>, name?: string, color?: Color): Promise<void> {
    return this.change(edit => {
      const groups = [...new Set(uuids)].flatMap(uuid => this.findGroup(uuid) ?? []);
      const changed = groups.flatMap(group => {
        return group.isDeleted ? [] : (withLabel(group, group.name, name, color) ?? []);
      });
      edit.save(changed, 'edit_group');
    });
  }

  /** Changes name or colour of the default group, which can neither be deleted nor moved. */
  editDefaultGroup(name?: string, color?: Color): Promise<void> {
    return this.change(edit => {
      const data = { schema_version: 1, entity_type: defaultsKey, color: this.defaultGroupColor };
      const defaults = this.findEntity(defaultsKey) ?? new NoteGroupEntity({ data });
      const changed = withLabel(defaults, this.defaultGroupName, name, color);
      if (changed) edit.save([changed], 'edit_default_group');
    });
  }

  /** Deletes a group. Its items keep its uuid, and belong to the group above from then on. */
  deleteGroup(uuid: string): Promise<void> {
    return this.change(edit => {
      const group = this.findGroup(uuid);
      if (group && !group.isDeleted) edit.save([group.deleted()], 'delete_group');
    });
  }

  /** Moves a group among its siblings: -1 is up, 1 down. */
  moveGroup(uuid: string, step: -1 | 1): Promise<void> {
    return this.change(edit => this.moveTo(edit, uuid, place => place + step));
  }

  /**
   * Moves a group after a drag. `listed` are the groups as they were shown, `gap` the one between them where it was let
   * go.
   */
  reorderGroupByDrop(listed: readonly string[], from: number, gap: number): Promise<void> {
    return this.change(edit => {
      const uuid = listed[from];
      if (uuid === undefined) return;
      const order = listed.toSpliced(from, 1).toSpliced(gap > from ? gap - 1 : gap, 0, uuid);
      const siblings = new Set(this.siblingsOf(uuid).map(sibling => sibling.uuid));
      this.moveTo(edit, uuid, () => order.filter(other => siblings.has(other)).indexOf(uuid));
    });
  }

  /** Stores what comes from the cloud. Nobody sends it back. */
  mergePulled(work: (edit: GroupEdit) => void): Promise<void> {
    return this.change(work);
  }

  /** See `SyncedKind.takeOff`. */
  async takeOff(goes: (group: NoteGroupEntity) => boolean): Promise<void> {
    await this.change(edit => {
      for (const { stableKey } of this.all.filter(goes)) edit.forget(stableKey);
      // What was begun for the account must not go on.
      this.generation = {};
    });
    this.groupsSupported = false;
    this.defaultColorSupported = false;
    this.defaultNameSupported = false;
  }

  /** Stores what the cloud has answered about a group. */
  acknowledge(stableKey: string, change: (group: NoteGroupEntity) => NoteGroupEntity): Promise<void> {
    return this.change(edit => edit.acknowledge(stableKey, change));
  }

  private change<T>(work: (edit: GroupEdit) => T): Promise<T> {
    const { generation } = this;
    return this.store.change(edit => {
      if (generation !== this.generation) throw new Error('账号已切换');
      return work(edit);
    });
  }

  private insertGroup(edit: GroupEdit, name: string, color: Color): string {
    const uuid = crypto.randomUUID();
    const lastOrder = Math.max(0, ...this.groups.map(group => group.sortOrder));
    const group = new NoteGroupEntity({ data: { schema_version: 1, entity_type: 'group', uuid } });
    const changes = {
      name: checkedName(name),
      color: checkedColor(color),
      parent_uuid: '',
      sort_order: lastOrder + orderStep,
    };
    edit.save([group.changed(changes)], 'create_group');
    return uuid;
  }

  private moveTo(edit: GroupEdit, uuid: string, placeAfter: (place: number) => number): void {
    const siblings = this.siblingsOf(uuid);
    const from = siblings.findIndex(group => group.uuid === uuid);
    const moved = siblings[from];
    const to = placeAfter(from);
    if (!moved || to === from || to < 0 || to >= siblings.length) return;
    const order = siblings.toSpliced(from, 1).toSpliced(to, 0, moved);
    edit.save(order.map((group, place) => group.changed({ sort_order: (place + 1) * orderStep })));
  }

  private kindOfRecord(): RecordKind<GroupEdit> {
    const { entityType: kind, feature } = this.kind;
    return {
      kind,
      label: this.label,
      // A deleted group stays stored, and says itself that the cloud has yet to hear of it.
      untold: null,
      read: () => this.read(),
      newEdit: () => new GroupEdit(key => this.findEntity(key) ?? undefined),
      changesToTell: ({ changes }) => changes.flatMap(change => groupToTell(kind, change)),
      write: ({ changes }) => this.database.save(savedItems(changes), deletedIds(changes)),
      show: ({ changes }) => {
        this.putEntities(savedItems(changes), deletedIds(changes));
        this.revision.increment();
      },
      count: ({ action }) => action !== '' && reportFeatureAction(this.needs.usage, feature, action),
    };
  }

  private async read(): Promise<void> {
    const entities = await this.database.load();
    this.replaceEntities(new Map(entities.map(entity => [entity.stableKey, entity])));
    this.revision.increment();
  }
}

/** The entity with this name and colour. Null when it has both already. */
function withLabel(
  entity: NoteGroupEntity,
  nameNow: string,
  name = nameNow,
  color = entity.color,
): NoteGroupEntity | null {
  const isRenamed = name.trim() !== nameNow.trim();
  if (!isRenamed && color === entity.color) return null;
  return entity.changed({
    ...(isRenamed && { name: checkedName(name) }),
    ...(color !== entity.color && { color: checkedColor(color) }),
  });
}

function groupToTell(
  kind: GroupKind['entityType'],
  { id, before, after, sync }: ItemChange<NoteGroupEntity>,
): readonly RecordChange[] {
  if (!after || !sync) return [];
  const operation = after.isDeleted ? 'delete' : after.remoteId ? 'update' : 'create';
  return [{ kind, operation, id, record: after, previous: before }];
}

function checkedName(name: string): string {
  if (!isValidEntityName(name)) throw new GroupError('分组名称需要 1–80 个字符');
  return name.trim();
}

function checkedColor(color: Color): Color {
  if (!isOpaqueColor(color)) throw new GroupError('请选择不透明的分组颜色');
  return color;
}

export const noteGroupsKey = new ServiceKey<EntityGroupStore>('noteGroups');
export const recordGroupsKey = new ServiceKey<EntityGroupStore>('recordGroups');
export const recordTagsKey = new ServiceKey<EntityGroupStore>('recordTags');
