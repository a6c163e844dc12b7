import type { Device } from '../../platform/device.ts';
import type { RecordManager } from '../data/record_manager.ts';

const doneKey = 'record_cat_icon_color_synced_v2';

/** Sends all icons and colours that the cloud may lack, once: earlier versions kept them to themselves. */
export async function reuploadTrackerCategoryLooks(
  { preferences }: Pick<Device, 'preferences'>,
  trackers: RecordManager,
): Promise<void> {
  if (preferences.getBool(doneKey)) return;
  await trackers.change(edit => {
    for (const item of trackers.allStoredCategories) {
      const { iconCodePoint, colorValue, syncedAt, updatedAt } = item;
      if (syncedAt < 1 || (iconCodePoint === 0 && colorValue === 0)) continue;
      edit.putCategory(item.copyWith({ updatedAt: Math.max(syncedAt, updatedAt) + 1 }), { sync: true });
    }
  });
  await preferences.write({ [doneKey]: true });
}
