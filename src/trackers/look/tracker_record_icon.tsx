import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { recordOfItem } from '../data/record_item_source.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { TrackerItemIcon } from './tracker_item_icon.tsx';
import { defaultIconCodePoint } from './tracker_look.ts';

interface TrackerRecordIconProps {
  /** The record's id on the calendar, such as "record_12". */
  readonly itemId: string;
  readonly size: number;
}

/** The icon of the item that a record belongs to, for lists of the calendar. */
export function TrackerRecordIcon({ itemId, size }: TrackerRecordIconProps) {
  const trackers = useService(recordManagerKey);
  const item = useNotifier(trackers.revision, () => {
    const record = recordOfItem(trackers, itemId);
    return record && trackers.categoryByName(record.name);
  });
  return (
    <TrackerItemIcon
      iconCodePoint={item?.iconCodePoint || defaultIconCodePoint}
      color={item?.colorValue}
      size={size}
    />
  );
}
