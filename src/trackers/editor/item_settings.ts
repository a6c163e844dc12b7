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
  /** What a locked item holds may be shown. */
  readonly isUnlocked?: boolean | undefined;
}

/**
 * What the form of a record says of its item. A known item says it itself; what was chosen for a new one waits until the
 * name is that of none again.
 */
export class ItemSettings {
  /** Of the item, as records carry it. */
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
  private usedTypes: { readonly of: readonly TrackerRecord[]; readonly types: readonly string[] } | null =
    null;

  constructor(services: Services, { isUnlocked = false, groupUuid = '', ...newItem }: ItemSettingsInput) {
    this.trackers = services.get(recordManagerKey);
    this.tags = services.get(recordTagsKey);
    this.groups = services.get(recordGroupsKey);
    this.isUnlocked = isUnlocked;
    this.groupUuid = groupUuid;
    this.newItem = {
      iconCodePoint: newItem.iconCodePoint || defaultIconCodePoint,
      colorValue: newItem.colorValue ?? 0,
      isCheckIn: newItem.isCheckIn ?? false,
    };
  }

  get isKnown(): boolean {
    return this.trackers.hasRecordsOrCategory(this.name);
  }

  get isCheckIn(): boolean {
    return this.isKnown ? this.item.isCheckIn : this.newItem.isCheckIn;
  }

  get look(): TrackerLook {
    return this.isKnown && this.restyled !== this.name ? this.item : this.newItem;
  }

  get tag(): string {
    if (this.chosenTag !== null) return this.chosenTag;
    return this.isKnown && !this.isSecret ? this.trackers.tagNameOf(this.item) : '';
  }

  /** Nobody has proved who they are: of a locked item only name and look may be seen. */
  get isSecret(): boolean {
    return !this.isUnlocked && this.isLocked;
  }

  get isLocked(): boolean {
    return this.item.isLock;
  }

  /** Of its newest record, also where that may not be seen. */
  get unit(): string {
    return this.trackers.latestRecordSummary(this.name)?.unit ?? '';
  }

  /** Those that its records have. The same list until they change. */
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

  /** For a name that no item has yet. */
  takeTemplate({ iconCodePoint, colorValue, unit }: TrackerLook & { readonly unit: string }): void {
    if (!this.isKnown) this.newItem = { iconCodePoint, colorValue, isCheckIn: unit === '' };
  }

  /** To be written together with the record. A tag that is new has to be there first. */
  async prepare(): Promise<(edit: RecordEdit) => void> {
    const tag = this.chosenTag?.trim() ?? '';
    // Old items have tags that could not be given today; these are known by their name alone.
    const tagUuid = isValidEntityName(tag) ? await this.tags.findOrCreateGroupByName(tag) : '';
    const { name, look, restyled, chosenTag, newItem, groupUuid } = this;
    return edit => {
      const isNew = !this.trackers.hasRecordsOrCategory(name);
      const { iconCodePoint, colorValue } = look;
      const changes = {
        ...(isNew && { isCheckIn: newItem.isCheckIn, groupUuid: this.groups.nearestLiveGroup(groupUuid) }),
        ...((isNew || restyled === name) && { iconCodePoint, colorValue }),
        ...(chosenTag !== null && { tag, tagUuid }),
      };
      if (Object.keys(changes).length > 0) edit.changeCategory(name, item => item.copyWith(changes));
    };
  }

  private get item(): RecordCategory {
    return this.trackers.categoryByName(this.name);
  }
}
