import type { Apart } from '../../base/record/merge_named.ts';
import { mergeTexts } from '../../base/text/merge_texts.ts';
import { changedFields, fillDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { withEdits } from '../../events/operations/edited_fields.ts';
import { isRescheduled } from '../../events/series/schedule_changes.ts';
import type { SeriesItem } from '../../events/series/series_item.ts';
import { datesOf, type ItemDates } from '../../form_parts/date_section/item_dates.ts';

/** What was changed in a form, on top of what has changed elsewhere since it was opened. */
export function mergeEdits<Item extends SeriesItem<Item>>(versions: Apart<Item>): Item {
  const { mine, theirs, previous } = versions;
  const merged = withEdits(theirs, previous, mine);
  const [own = '', other = '', former = ''] = [mine, theirs, previous].map(item => item.description ?? '');
  const description = mergeTexts({ mine: own, theirs: other, previous: former });
  return merged.copyWith({ description, ...mergeDates(versions, merged) });
}

/** Who changes only the end of what was moved elsewhere does not move it back. */
function mergeDates<Item extends SeriesItem<Item>>(
  { mine, theirs, previous }: Apart<Item>,
  merged: Item,
): Partial<ItemDates> {
  const areBothMoved = isRescheduled(previous, mine) && isRescheduled(previous, theirs);
  const hasDates = mine.start && theirs.start && previous.start;
  // Clocks of other zones say nothing of a length.
  const haveSameZones = new Set([mine, theirs, previous].map(zonesOf)).size === 1;
  if (!areBothMoved || !hasDates || !haveSameZones) return {};
  const changed = new Set(changedFields(previous, mine));
  const dates = fillDates(mine, changed, null, theirs);
  const { recurrence } = changed.has('repeat') ? merged : theirs;
  return { ...datesOf(theirs), ...dates, recurrence };
}

function zonesOf({ startTimezone, endTimezone }: ItemDates): string {
  return JSON.stringify([startTimezone || null, endTimezone || null]);
}
