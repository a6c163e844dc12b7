import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateDetailsPageKey } from '../../calendar_ui/day/date_details_page_key.ts';
import { lessonDetailsKey } from '../../courses/lessons/lesson_details.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { openNote } from '../../notes/editor/open_note_page.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { shownDayId } from '../../todos/row/todo_row.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { openTracker } from '../../trackers/list/open_tracker.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { CardSize } from '../boards/card_size.ts';
import type { SummaryRow } from './summary_row.ts';

interface RowPlace {
  /** Size of the card that was pressed. */
  readonly size: CardSize;
  /** Shows a day in the calendar, for festivals. On a small card they open the details of their day instead. */
  readonly openDate: (date: DateTime) => void;
}

/** Opens what the row stands for, as it is now. What is locked leads only to its page. */
export function openRow(services: Services, row: SummaryRow, anchor: Anchor, place: RowPlace): void {
  const { source } = row;
  const open = (id: string, kind: 'event' | 'todo') =>
    services.get(itemOpenerKey).openItem({ id, kind, categoryId: '' }, anchor);
  switch (source.kind) {
    case 'entry':
      services.get(itemOpenerKey).openItem(source.entry, anchor, source.entry.start);
      break;
    case 'todo': {
      const todo = services.get(todoManagerKey).getTodo(source.id);
      open(todo ? shownDayId(services, todo) : source.id, 'todo');
      break;
    }
    case 'specialDay':
      open(source.id, 'event');
      break;
    case 'festival':
      if (place.size === 'small') services.get(pageOpenerKey).open(dateDetailsPageKey, source.date);
      else place.openDate(source.date);
      break;
    case 'lockedNote':
      services.get(pageOpenerKey).openTab?.('note');
      break;
    case 'note':
      openUnlockedNote(services, source.id);
      break;
    case 'record':
      openUnlockedRecord(services, source.trackerName, source.recordId);
      break;
    case 'lesson':
      services.get(lessonDetailsKey).open(source.key, { anchor });
      break;
  }
}

/** Opens a note, or only its page if it was locked since the row was drawn. */
function openUnlockedNote(services: Services, id: string): void {
  const note = services.get(noteManagerKey).getNoteById(id);
  if (note?.isLock !== false) services.get(pageOpenerKey).openTab?.('note');
  // Also for a note that is gone, since this says so.
  if (!note?.isLock) void openNote(services, id);
}

function openUnlockedRecord(services: Services, trackerName: string, recordId: string): void {
  const trackers = services.get(recordManagerKey);
  if (trackers.isLocked(trackerName)) services.get(pageOpenerKey).openTab?.('record');
  else if (trackers.findRecordById(recordId)) void openTracker(services, trackerName, recordId);
  else services.get(toastCenterKey).showOverlayToast('找不到追踪记录');
}
