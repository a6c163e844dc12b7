/*
 * Makes one item out of all that are stored under forms of the same name. `bestFirst` ranks them,
 * one becomes the primary and gives the ids, and the other fields are gathered from all, mostly by
 * which was changed last. Nothing stored is altered; the result is a new item, or the only stored
 * one if it can be shown as it is.
 */
import { compareTexts } from '../../base/text/compare_texts.ts';
import { normalizeItemText } from './normalize_item_text.ts';
import { RecordCategory } from './record_category.ts';
import { compareNewest, type TrackerRecord } from './tracker_record.ts';

/**
 * What the user sees of all stored items whose names differ only by blanks. `records` are those of all of them, the
 * newest first.
 */
export function mergeCategories(
  name: string,
  stored: readonly RecordCategory[],
  records: readonly TrackerRecord[],
): RecordCategory {
  const [only] = stored;
  if (!only) return new RecordCategory({ name });
  // A behavior other than 'auto' has no effect without check-in. Such an item has to be built anew
  // below, even if it is the only one.
  const isShownAsStored = only.isCheckIn || only.quickCheckInBehavior === 'auto';
  if (stored.length === 1 && only.name === name && isShownAsStored) return only;

  const ordered = bestFirst(stored, records);
  // The exact name beats the ranking, even against an item with more records.
  const primary = ordered.find(item => item.name === name) ?? ordered[0] ?? only;
  // Sorting is stable, so items changed at the same time stay in their ranking.
  const latestFirst = ordered.toSorted((a, b) => b.updatedAt - a.updatedAt);
  // Skips 0 and empty texts, so a newer item without an icon does not hide the icon of an older
  // one.
  const first = <Value>(read: (item: RecordCategory) => Value) => latestFirst.map(read).find(Boolean);
  // Tags and groups have times of their own. On a tie the item changed last stays. A tag with a
  // time is taken even if it is empty, so a removed tag does not come back from an older item.
  const tagged = latestFirst.reduce((a, b) => (b.tagUpdatedAt > a.tagUpdatedAt ? b : a));
  const grouped = latestFirst.reduce((a, b) => (b.groupUpdatedAt > a.groupUpdatedAt ? b : a));
  const isCheckIn = stored.some(item => item.isCheckIn);
  const behaviors = [primary, ...latestFirst].map(item => item.quickCheckInBehavior);
  return new RecordCategory({
    id: primary.id,
    remoteId: primary.remoteId,
    name,
    isStar: stored.some(item => item.isStar),
    isLock: stored.some(item => item.isLock),
    tag: tagged.tagUpdatedAt > 0 ? tagged.tag : first(item => item.tag),
    tagUuid: tagged.tagUuid,
    tagUpdatedAt: tagged.tagUpdatedAt,
    groupUuid: grouped.groupUuid,
    groupUpdatedAt: grouped.groupUpdatedAt,
    iconCodePoint: first(item => item.iconCodePoint),
    colorValue: first(item => item.colorValue),
    isCheckIn,
    quickCheckInBehavior: isCheckIn ? behaviors.find(behavior => behavior !== 'auto') : 'auto',
    updatedAt: Math.max(...stored.map(item => item.updatedAt)),
    syncedAt: Math.max(...stored.map(item => item.syncedAt)),
    unknownCloudFields: primary.unknownCloudFields,
  });
}

function bestFirst(
  stored: readonly RecordCategory[],
  records: readonly TrackerRecord[],
): readonly RecordCategory[] {
  // Matched by the exact stored name, blanks included. The order of `records` is kept, so the
  // first of each list is the newest.
  const ownRecords = new Map(stored.map(item => [item, records.filter(({ name }) => name === item.name)]));
  const own = (item: RecordCategory) => ownRecords.get(item) ?? [];
  const isClean = (item: RecordCategory) => Number(item.name === normalizeItemText(item.name));
  // Each criterion decides only if those before it give 0. With three records against one, the
  // first gives -2 for the item with three, which puts it in front.
  return stored.toSorted(
    (a, b) =>
      own(b).length - own(a).length ||
      isClean(b) - isClean(a) ||
      compareNewest(own(a)[0], own(b)[0]) ||
      compareTexts(a.name, b.name) ||
      Number(b.remoteId !== '') - Number(a.remoteId !== '') ||
      b.updatedAt - a.updatedAt ||
      b.syncedAt - a.syncedAt,
  );
}
