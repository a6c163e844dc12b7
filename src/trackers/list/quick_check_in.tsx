import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { playCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { showTrackerRecordEditor } from '../editor/show_tracker_record_editor.tsx';

/** Milliseconds in which a second press belongs to the first. */
const doublePress = 400;

/** Names of items that were pressed a moment ago, or whose record is still being stored. */
const pressed = new WeakMap<RecordManager, Set<string>>();

/**
 * Records this moment, or opens the form where the item wants to be asked. The form shows of a locked item what it holds
 * only when it is opened from its page (`isUnlocked`).
 */
export async function quickCheckIn(
  services: Services,
  name: string,
  anchor?: Anchor,
  { isUnlocked = false } = {},
): Promise<void> {
  const trackers = services.get(recordManagerKey);
  const { clock } = services.get(deviceKey);
  const names = pressed.get(trackers) ?? new Set();
  if (names.has(name)) return;
  pressed.set(trackers, names.add(name));
  const pause = new Promise<void>(resolve => clock.after(doublePress, resolve));
  try {
    await checkIn(services, name, { anchor, isUnlocked });
  } finally {
    void pause.then(() => names.delete(name));
  }
}

async function checkIn(
  services: Services,
  name: string,
  { anchor, isUnlocked }: { readonly anchor: Anchor | undefined; readonly isUnlocked: boolean },
): Promise<void> {
  const trackers = services.get(recordManagerKey);
  const { quickCheckInBehavior, isLock } = trackers.categoryByName(name);
  const { type = '', desc = '', unit = '', value = '' } = trackers.recordsOfName(name)[0] ?? {};
  const hasValue = unit.trim() !== '' || value.trim() !== '';
  if (quickCheckInBehavior === 'prompt' || (quickCheckInBehavior === 'auto' && hasValue)) {
    const latest = isLock && !isUnlocked ? {} : { type, desc, unit, value };
    await showTrackerRecordEditor(services, { name, ...latest, isCheckIn: true, isUnlocked, anchor });
    return;
  }
  const time = recordTimeOf(services.get(deviceKey).clock.now);
  const create = () =>
    trackers.change(edit => {
      // An item that was being deleted would come back, without its lock.
      if (!trackers.hasRecordsOrCategory(name)) throw new Error('The tracker was deleted');
      edit.createRecord(new TrackerRecord({ name, type, desc, ...time }));
    });
  const checkedIn = await changeByHand(
    services,
    () => storedOrTold(services, create, '打卡失败，请重试'),
    isStored => isStored && `已打卡「${name}」`,
  );
  if (checkedIn) playCompletionSound(services);
}
