import type { Services } from '../app_state/services.ts';
import { recordIconKey } from '../month_grid/bars/bar_icon.tsx';
import { useService } from '../ui_common/state/services_context.tsx';
import { recordDialogsKey } from './data/record_dialogs.ts';
import { recordOfItem } from './data/record_item_source.ts';
import { recordManagerKey } from './data/record_manager.ts';
import { showTrackerRecordEditor } from './editor/show_tracker_record_editor.tsx';
import { TrackerItemIcon } from './look/tracker_item_icon.tsx';

interface RecordIconProps {
  /** The record's id on the calendar. */
  readonly itemId: string;
  readonly size: number;
}

/** The icon of a record on the bars of months, in the colour of their texts. */
function RecordIcon({ itemId, size }: RecordIconProps) {
  const trackers = useService(recordManagerKey);
  const { iconCodePoint } = trackers.categoryByName(recordOfItem(trackers, itemId)?.name ?? '');
  return <TrackerItemIcon iconCodePoint={iconCodePoint} size={size} />;
}

/** Provides what lower folders and logic show of trackers. */
export function provideTrackerViews(services: Services): void {
  services.provide(recordIconKey, RecordIcon).provide(recordDialogsKey, {
    editRecord: (record, anchor) => showTrackerRecordEditor(services, { record, anchor }),
    async askTickValue(record, tick) {
      const { showNumericCompletionDialog } = await import('./tick/numeric_completion_dialog.tsx');
      return showNumericCompletionDialog(services, record, tick);
    },
  });
}
