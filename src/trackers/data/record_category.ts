import { Enumeration, type MemberOf } from '../../app_state/enumeration.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';

/**
 * What 打卡 does. Direct: it records at once. Prompt: it opens the editor. Auto: it opens the editor where the newest
 * record has a value.
 */
export const RecordQuickCheckInBehavior = new Enumeration('RecordQuickCheckInBehavior', [
  'auto',
  'direct',
  'prompt',
]);
export type RecordQuickCheckInBehavior = MemberOf<typeof RecordQuickCheckInBehavior>;

export type RecordCategoryFields = FieldsOf<RecordCategory>;

/** A tracker item (追踪项目). Its name tells it from others and never changes. */
export class RecordCategory {
  /** A decimal number; empty until the item is stored. */
  readonly id: string;
  /** The cloud's id; empty until it has one. */
  readonly remoteId: string;
  readonly name: string;
  readonly isStar: boolean;
  readonly isLock: boolean;
  /** The name of its tag as it was last known; `RecordManager.tagNameOf` tells what it is now. */
  readonly tag: string;
  /** Empty for none, as is `groupUuid`. */
  readonly tagUuid: string;
  readonly tagUpdatedAt: number;
  readonly groupUuid: string;
  readonly groupUpdatedAt: number;
  /** 0 when none was chosen, as is `colorValue` (ARGB). */
  readonly iconCodePoint: number;
  readonly colorValue: number;
  /** Whether its records only say that it happened (打卡). Otherwise they have a value. */
  readonly isCheckIn: boolean;
  readonly quickCheckInBehavior: RecordQuickCheckInBehavior;
  /** Milliseconds since 1970, as are all times here. */
  readonly updatedAt: number;
  /**
   * The `updatedAt` of the version that the cloud has. Without a `remoteId`, the cloud has had the item, or will bring
   * it: see `missing_items.ts`.
   */
  readonly syncedAt: number;
  /** Fields that only a newer version of the app knows. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: Changes<RecordCategoryFields> & { readonly name: string }) {
    this.id = values.id ?? '';
    this.remoteId = values.remoteId ?? '';
    this.name = values.name;
    this.isStar = values.isStar ?? false;
    this.isLock = values.isLock ?? false;
    this.tag = values.tag ?? '';
    this.tagUuid = values.tagUuid ?? '';
    this.tagUpdatedAt = values.tagUpdatedAt ?? 0;
    this.groupUuid = values.groupUuid ?? '';
    this.groupUpdatedAt = values.groupUpdatedAt ?? 0;
    this.iconCodePoint = values.iconCodePoint ?? 0;
    this.colorValue = values.colorValue ?? 0;
    this.isCheckIn = values.isCheckIn ?? false;
    this.quickCheckInBehavior = values.quickCheckInBehavior ?? 'auto';
    this.updatedAt = values.updatedAt ?? 0;
    this.syncedAt = values.syncedAt ?? 0;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  copyWith(changes: Changes<Omit<RecordCategoryFields, 'name'>>): RecordCategory {
    return new RecordCategory(changedFields<RecordCategoryFields>(this, changes));
  }
}
