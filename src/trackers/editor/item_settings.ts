import type { Services } from '../../app_state/services.ts';
import {
  type EntityGroupStore,
  recordGroupsKey,
  recordTagsKey,
} from '../../groups/store/entity_group_store.ts';
import { isValidEntityName } from '../../groups/store/group_entity.ts';
import type { RecordCategory } from '../data/record_category.ts';
import type { RecordEdit } from '../data/record_edit.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { defaultIconCodePoint, type TrackerLook } from '../look/tracker_look.ts';

const noRecords: readonly TrackerRecord[] = [];

export interface ItemSettingsInput extends Partial<TrackerLook> {
  readonly isCheckIn?: boolean | undefined;
  readonly groupUuid?: string | undefined;
  /** Whether the form may show what a locked item holds. */
  readonly isUnlocked?: boolean | undefined;
  /** The item as it was last seen. */
  readonly known?: RecordCategory | null;
}

/**
 * What the form of a record says of its item. A known item says it itself; what was chosen for a new one waits until the
 * name is that of none again.
 */
export class ItemSettings {
  /** Name of the item, as records carry it. */
  name = '';
  groupUuid: string;

  private readonly trackers: RecordManager;
  private readonly tags: EntityGroupStore;
  private readonly groups: EntityGroupStore;
  private readonly isUnlocked: boolean;
  private newItem: TrackerLook & { readonly isCheckIn: boolean };
  /** The known item that was given another look in this form. */
  private restyled: string | null = null;
  private chosenTag: string | null = null;
  private lastKnown: RecordCategory | null;
  private usedTypes: { readonly of: readonly TrackerRecord[]; readonly types: readonly string[] } | null =
    null;

  constructor(services: Services, input: ItemSettingsInput) {
    const { isUnlocked = false, groupUuid = '', known = null, ...newItem } = input;
    this.trackers = services.get(recordManagerKey);
    this.tags = services.get(recordTagsKey);
    this.groups = services.get(recordGroupsKey);
    this.isUnlocked = isUnlocked;
    this.groupUuid = groupUuid;
    this.lastKnown = known;
    this.newItem = {
      iconCodePoint: newItem.iconCodePoint || defaultIconCodePoint,
      colorValue: newItem.colorValue ?? 0,
      isCheckIn: newItem.isCheckIn ?? false,
    };
  }

  /**
   * The item with this name; null for a new one. One that is deleted while its name stands in the form stays known: a
   * record that is saved all the same brings it back as it was, above all locked.
   */
  get known(): RecordCategory | null {
    const { name, trackers } = this;
    if (trackers.hasRecordsOrCategory(name)) this.lastKnown = trackers.categoryByName(name);
    return this.lastKnown?.name === name ? this.lastKnown : null;
  }

  get isKnown(): boolean {
    return this.known !== null;
  }

  get isCheckIn(): boolean {
    return (this.known ?? this.newItem).isCheckIn;
  }

  get look(): TrackerLook {
    return (this.restyled !== this.name && this.known) || this.newItem;
  }

  get tag(): string {
    if (this.chosenTag !== null) return this.chosenTag;
    return this.known && !this.isSecret ? this.trackers.tagNameOf(this.known) : '';
  }

  /** Whether only name and look of the item may be seen: it is locked, and nobody has proved to be its owner. */
  get isSecret(): boolean {
    return !this.isUnlocked && this.isLocked;
  }

  get isLocked(): boolean {
    return this.known?.isLock === true;
  }

  /** Unit of the item's newest record, also where that record may not be seen. */
  get unit(): string {
    return this.trackers.latestRecordSummary(this.name)?.unit ?? '';
  }

  /** The categories that the item's records have. The same list until they change. */
  get types(): readonly string[] {
    const of = this.isSecret ? noRecords : this.trackers.recordsOfName(this.name);
    if (this.usedTypes?.of !== of) {
      const types = new Set(of.map(({ type }) => type).filter(type => type !== ''));
      this.usedTypes = { of, types: [...types].sort() };
    }
    return this.usedTypes.types;
  }

  setCheckIn(isCheckIn: boolean): void {
    this.newItem = { ...this.newItem, isCheckIn };
  }

  setLook({ iconCodePoint, colorValue }: TrackerLook): void {
    this.newItem = { ...this.newItem, iconCodePoint, colorValue };
    this.restyled = this.name;
  }

  setTag(tag: string): void {
    this.chosenTag = tag;
  }

  /** Takes look and mode from a template, for a name that no item has yet. */
  takeTemplate({ iconCodePoint, colorValue, unit }: TrackerLook & { readonly unit: string }): void {
    if (!this.isKnown) this.newItem = { iconCodePoint, colorValue, isCheckIn: unit === '' };
  }

  /**
   * Gives what is to be written together with the record. A new tag is stored before, since it has to be there first.
   */
  async prepare(): Promise<(edit: RecordEdit) => void> {
    const tag = this.chosenTag?.trim() ?? '';
    // Old items have tags that could not be given today; these are known by their name alone.
    const tagUuid = isValidEntityName(tag) ? await this.tags.findOrCreateGroupByName(tag) : '';
    const { name, known, look, restyled, chosenTag, newItem, groupUuid } = this;
    return edit => {
      const isThere = this.trackers.hasRecordsOrCategory(name);
      const isNew = !isThere && known === null;
      const { iconCodePoint, colorValue } = look;
      const changes = {
        ...(isNew && { isCheckIn: newItem.isCheckIn, groupUuid: this.groups.nearestLiveGroup(groupUuid) }),
        ...((isNew || restyled === name) && { iconCodePoint, colorValue }),
        ...(chosenTag !== null && { tag, tagUuid }),
      };
      if (!isThere && known) {
        edit.changeCategory(name, () => known.copyWith({ id: '', remoteId: '', syncedAt: 0 }));
      }
      if (Object.keys(changes).length > 0) edit.changeCategory(name, item => item.copyWith(changes));
    };
  }
}
