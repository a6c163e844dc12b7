import { compareTexts } from '../../base/text/compare_texts.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { defaultsKey, type NoteGroupEntity, standardGroupColor } from './group_entity.ts';

/**
 * Tells how groups lie in one another. Parents may be deleted, still on their way from the cloud, or go round in a
 * circle: none of that costs a group its place in the list.
 */
export class GroupTree {
  private entities: ReadonlyMap<string, NoteGroupEntity> = new Map();
  private live: readonly NoteGroupEntity[] = [];
  private tree: readonly NoteGroupEntity[] | null = null;

  /** All that is stored, also deleted groups and the entity of the default group. */
  get all(): readonly NoteGroupEntity[] {
    return [...this.entities.values()];
  }

  /**
   * The groups that are not deleted, in the order that the user has given them. The same list until something changes.
   */
  get groups(): readonly NoteGroupEntity[] {
    return this.live;
  }

  /** All groups, each followed by those inside it. */
  get groupsInTreeOrder(): readonly NoteGroupEntity[] {
    this.tree ??= inTreeOrder(this.live);
    return this.tree;
  }

  get defaultGroupName(): string {
    return this.findEntity(defaultsKey)?.name || '默认';
  }

  get defaultGroupColor(): Color {
    return this.findEntity(defaultsKey)?.color ?? standardGroupColor;
  }

  findEntity(stableKey: string): NoteGroupEntity | null {
    return this.entities.get(stableKey) ?? null;
  }

  /** Finds a group, also a deleted one. */
  findGroup(uuid: string): NoteGroupEntity | null {
    return this.findEntity(`group:${uuid}`);
  }

  /** The level of a group, 1 at the top. */
  groupDepth(uuid: string): number {
    return this.wayUp(uuid).length;
  }

  /**
   * The group to which the items of this group belong now: itself, or the next one above that is not deleted. Empty:
   * the default group.
   */
  nearestLiveGroup(uuid: string): string {
    return this.wayUp(uuid).find(above => !this.findGroup(above)?.isDeleted) ?? '';
  }

  /** Whether an item of this group shows when a group is chosen. None chosen (null) shows all. */
  isInGroupScope(uuid: string, chosen: string | null): boolean {
    if (chosen === null) return true;
    const nearest = this.nearestLiveGroup(uuid);
    return nearest === chosen || (chosen !== '' && this.wayUp(nearest).includes(chosen));
  }

  /**
   * Counts items by their groups. Each group counts what is in the groups below it, too; the default group ('') does
   * not.
   */
  itemCountsByGroup(uuids: Iterable<string>): ReadonlyMap<string, number> {
    const own = new Map<string, number>();
    for (const uuid of uuids) own.set(uuid, (own.get(uuid) ?? 0) + 1);
    const counts = new Map([['', 0]]);
    for (const [uuid, count] of own) {
      const nearest = this.nearestLiveGroup(uuid);
      for (const above of nearest ? this.wayUp(nearest) : ['']) {
        counts.set(above, (counts.get(above) ?? 0) + count);
      }
    }
    return counts;
  }

  /** Such as 工作 / 周报. */
  groupDisplayPath(uuid: string): string {
    const names = this.wayUp(uuid).flatMap(above => {
      const group = this.findGroup(above);
      if (!group) return '分组待同步';
      return group.isDeleted ? [] : group.name;
    });
    return names.length > 0 ? names.reverse().join(' / ') : this.defaultGroupName;
  }

  groupColor(uuid: string): Color {
    return uuid === '' ? this.defaultGroupColor : (this.findGroup(uuid)?.color ?? standardGroupColor);
  }

  /** The group and those beside it in the list. Where its parent is gone, these are the ones at the top. */
  protected siblingsOf(uuid: string): readonly NoteGroupEntity[] {
    const group = this.findGroup(uuid);
    const parentOf = parentsAmong(this.live);
    return group ? this.live.filter(other => parentOf(other) === parentOf(group)) : [];
  }

  protected replaceEntities(entities: ReadonlyMap<string, NoteGroupEntity>): void {
    this.entities = entities;
    this.live = [...entities.values()]
      .filter(entity => entity.isGroup && !entity.isDeleted)
      .sort((a, b) => a.sortOrder - b.sortOrder || compareTexts(a.uuid, b.uuid));
    this.tree = null;
  }

  protected putEntities(entities: readonly NoteGroupEntity[], removedKeys: readonly string[] = []): void {
    const all = new Map([...this.entities, ...entities.map(entity => [entity.stableKey, entity] as const)]);
    for (const key of removedKeys) all.delete(key);
    this.replaceEntities(all);
  }

  /** The group and all above it, deleted ones too. Ends behind a group that is missing here. */
  protected wayUp(uuid: string): readonly string[] {
    const way = new Set<string>();
    for (let above = uuid; above !== '' && !way.has(above); ) {
      way.add(above);
      above = this.findGroup(above)?.parentUuid ?? '';
    }
    return [...way];
  }
}

/** The result gives the parent that a group is listed under; '' at the top. */
function parentsAmong(groups: readonly NoteGroupEntity[]): (group: NoteGroupEntity) => string {
  const uuids = new Set(groups.map(({ uuid }) => uuid));
  return ({ parentUuid }) => (uuids.has(parentUuid) ? parentUuid : '');
}

function inTreeOrder(groups: readonly NoteGroupEntity[]): readonly NoteGroupEntity[] {
  const parentOf = parentsAmong(groups);
  const children = new Map<string, NoteGroupEntity[]>();
  for (const group of groups) {
    const parentUuid = parentOf(group);
    children.set(parentUuid, [...(children.get(parentUuid) ?? []), group]);
  }
  const listed = new Set<NoteGroupEntity>();
  const list = (group: NoteGroupEntity) => {
    if (listed.has(group)) return;
    listed.add(group);
    for (const child of children.get(group.uuid) ?? []) list(child);
  };
  for (const root of children.get('') ?? []) list(root);
  // Only groups that go round in a circle are left.
  for (const group of groups) list(group);
  return [...listed];
}
