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

/** What one store of groups is for. */
export interface GroupKind {
  readonly entityType: 'noteGroup' | 'recordGroup' | 'recordTag';
  readonly fileName: string;
  /** What is sorted into the groups: 便签. */
  readonly label: string;
  /** 便签分组 */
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

/** Groups that are stored together. */
export class GroupEdit extends ItemEdit<NoteGroupEntity> {
  /** What the user did, as it is counted. */
  action = '';

  /** A deleted group stays stored. */
  override has({ id }: RecordChange): boolean {
    return this.current(id)?.isDeleted === false;
  }

  /** With the changes made so far. */
  find(stableKey: string): NoteGroupEntity | null {
    return this.current(stableKey) ?? null;
  }

  /** As the cloud has it, or without a word to it. */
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

/** Between the numbers that give groups their order, so that one can later come between two others. */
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
  /** Another object once the account's groups have left: what was begun before must not go on. */
  generation: object = {};
  /** The cloud has said that it keeps these groups. Until then they stay here, and so does what is in which of them. */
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

  /** Comes last among those at the top. Gives its uuid. Names may be given twice. */
  createGroup(name: string, color: Color): Promise<string> {
    return this.change(edit => this.insertGroup(edit, name, color));
  }

  findOrCreateGroupByName(name: string): Promise<string> {
    return this.change(edit => {
      const present = this.groups.find(group => group.name === name.trim());
      return present?.uuid ?? this.insertGroup(edit, name, standardGroupColor);
    });
  }

  /** What is not given stays as it is. A group that is gone meanwhile is left alone. */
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

  /** What it is called, and its colour. It can neither be deleted nor moved. */
  editDefaultGroup(name?: string, color?: Color): Promise<void> {
    return this.change(edit => {
      const data = { schema_version: 1, entity_type: defaultsKey, color: this.defaultGroupColor };
      const defaults = this.findEntity(defaultsKey) ?? new NoteGroupEntity({ data });
      const changed = withLabel(defaults, this.defaultGroupName, name, color);
      if (changed) edit.save([changed], 'edit_default_group');
    });
  }

  /** What is in it keeps its uuid, and belongs to the group above from then on. */
  deleteGroup(uuid: string): Promise<void> {
    return this.change(edit => {
      const group = this.findGroup(uuid);
      if (group && !group.isDeleted) edit.save([group.deleted()], 'delete_group');
    });
  }

  /** Among its siblings: -1 is up, 1 down. */
  moveGroup(uuid: string, step: -1 | 1): Promise<void> {
    return this.change(edit => this.moveTo(edit, uuid, place => place + step));
  }

  /** After a drag. `listed` are the groups as they were shown, `gap` the one between them where it was let go. */
  reorderGroupByDrop(listed: readonly string[], from: number, gap: number): Promise<void> {
    return this.change(edit => {
      const uuid = listed[from];
      if (uuid === undefined) return;
      const order = listed.toSpliced(from, 1).toSpliced(gap > from ? gap - 1 : gap, 0, uuid);
      const siblings = new Set(this.siblingsOf(uuid).map(sibling => sibling.uuid));
      this.moveTo(edit, uuid, () => order.filter(other => siblings.has(other)).indexOf(uuid));
    });
  }

  /** What comes from the cloud. Nobody sends it back. */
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

  /** What the cloud has answered to a version of it. */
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
      // A deleted group stays, and says itself that the cloud has yet to hear of it.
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

/** Null when it is called so and has that colour already. */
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
