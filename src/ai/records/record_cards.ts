import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import type { TickedItems } from '../items/item_cards.ts';
import type { LocalDataPlan } from './local_data_plan.ts';

/** A change that was worked out. It is made once the user confirms it. */
export interface ProposedChange {
  /** What the change does, such as 删除便签. */
  readonly title: string;
  readonly preview: string;
  readonly isDone?: boolean;
  /** Why the last try has failed. */
  readonly error?: string;
}

interface LocalDataChange extends ProposedChange {
  readonly kind: 'localDataPlan';
  readonly plan: LocalDataPlan;
}

/** Records that are proposed. Nothing is stored before the user confirms. */
interface RecordDrafts extends TickedItems {
  readonly kind: 'recordListImport';
  readonly text: string;
  /** The ids of these records count only on the card. */
  readonly records: readonly TrackerRecord[];
}

/** Birthdays, anniversaries and countdowns that were just made. */
interface CreatedSpecialDays {
  readonly kind: 'specialEventCard';
  readonly text: string;
  readonly events: readonly CalendarEvent[];
}

export type RecordCards = LocalDataChange | RecordDrafts | CreatedSpecialDays;
