import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { editEventSeries } from '../../events/series/edit_event_series.ts';
import { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { seriesOfSpecialDay } from '../events/find_special_days.ts';
import { mergeMilestones } from './merge_milestones.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import { changeSpecialDay } from './special_day_event.ts';
import { type SpecialDayFields, specialDayFieldsOf } from './special_day_fields.ts';
import { specialDayKindLabel } from './special_day_kind.ts';

interface EditedSpecialDay {
  /** The event as the form was opened with it. */
  readonly opened: CalendarEvent;
  readonly changes: Partial<SpecialDayFields>;
  readonly isNew: boolean;
}

/** Saves what the form says. What cannot be written fails, and then nothing is changed. */
export async function saveSpecialDay(services: Services, edited: EditedSpecialDay): Promise<SaveOutcome> {
  const { opened, isNew } = edited;
  const isSaved = await services.get(eventManagerKey).change(edit => write(services, edit, edited));
  if (!isSaved) return 'gone';
  const label = specialDayKindLabel(opened.specialData?.type ?? 'none');
  const { name, date } = edited.changes;
  const what = isNew && name && date ? `：${name}，${pickedDateLabel(date)}` : '';
  services.get(toastCenterKey).showOverlayToast((isNew ? '已创建' : '已更新') + label + what);
  if (isNew) tellWhereHidden(services, { categoryId: opened.categoryId });
  return 'saved';
}

function write(services: Services, edit: EventEdit, edited: EditedSpecialDay): boolean {
  const { opened, changes, isNew } = edited;
  const { today } = services.get(deviceKey).clock;
  const change = (event: CalendarEvent) => {
    if (!isNew && Object.keys(changes).length === 0) return event;
    const changed = changeSpecialDay(event, mergedChanges(event, edited), today);
    if (!changed) throw new Error('The date of a special day does not exist');
    return changed;
  };
  if (isNew) {
    edit.addEvent(change(opened));
    return true;
  }
  const stored = edit.getEvent(opened.id);
  if (!stored) return false;
  for (const part of seriesOfSpecialDay(services, opened)) {
    const shared = sharedChanges(opened, part, changes, today.year);
    if (part.id !== opened.id)
      edit.saveEvent(part.id, event => changeSpecialDay(event, shared, today) ?? event);
  }
  const isMovedSeries = stored.specialData?.type === 'countdown' && stored.recurrence && changes.date;
  if (!isMovedSeries || !stored.start) return edit.saveEvent(opened.id, change) !== null;
  // A whole series is moved, so that its cancelled days go along.
  const day = { seriesId: opened.id, date: stored.start, scope: 'all' } as const;
  return editEventSeries(edit, seriesNeedsOf(services), day, change);
}

/**
 * The changes for the event as it is stored by now. Milestones that were added elsewhere while the form was open stay.
 */
function mergedChanges(
  stored: CalendarEvent,
  { opened, changes }: EditedSpecialDay,
): Partial<SpecialDayFields> {
  const { milestones: mine } = changes;
  if (!mine) return changes;
  const theirs = AnniversaryMilestones.fromItem(stored);
  const previous = AnniversaryMilestones.fromItem(opened);
  return { ...changes, milestones: mergeMilestones({ mine, theirs, previous }) };
}

/**
 * The changes that also hold for another part of a special day that was changed from some day on, since the list shows
 * all parts as one. What was made different there stays.
 */
function sharedChanges(
  opened: CalendarEvent,
  part: CalendarEvent,
  changes: Partial<SpecialDayFields>,
  currentYear: number,
): Partial<SpecialDayFields> {
  const [before, own] = [opened, part].map(event => specialDayFieldsOf(event, currentYear));
  const names = (['name', 'coverKey', 'reminders'] as const).filter(
    name => changes[name] !== undefined && JSON.stringify(before?.[name]) === JSON.stringify(own?.[name]),
  );
  return Object.fromEntries(names.map(name => [name, changes[name]]));
}
