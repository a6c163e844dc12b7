/*
 * Deletes chosen copies of appointments within one change of the event store. The events behind
 * the groups are read again and analyzed anew, so the decision rests on what is stored now and not
 * on what the page showed. What may go is then gathered by event: a series loses single days, a
 * single event goes as a whole.
 */
import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import { accountTypeOf } from '../../events/operations/calendar_rights.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { deleteDaysFromEventSeries } from '../../events/series/edit_event_series.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';
import { analyzeSchedule } from './analyze_schedule.ts';
import { deleteOnDevice } from './delete_on_device.ts';
import {
  type AuditInstance,
  type DuplicateGroup,
  groupBy,
  instanceKey,
  mostWorthKeeping,
} from './schedule_analysis.ts';

interface DuplicateChoice {
  readonly range: DateRange;
  /** The copies that were found in the range. */
  readonly groups: readonly DuplicateGroup[];
  readonly chosen: readonly AuditInstance[];
}

/**
 * Deletes the chosen copies and gives their number. Of a series only these days go. All is stored or nothing. What is
 * no copy any more by then stays, and so does always one of each appointment.
 */
export function deleteDuplicateEntries(
  services: Services,
  { range, groups, chosen }: DuplicateChoice,
): Promise<number> {
  const needs = seriesNeedsOf(services);
  // The new analysis makes new instances, so the choice is matched by key and not by object.
  const chosenKeys = new Set(chosen.map(instanceKey));
  // The key of a series is also the id of its event.
  const ids = new Set(groups.flatMap(({ series }) => series.map(({ key }) => key)));
  return needs.events.change(async edit => {
    // Events that are gone by now are left out.
    const stored = [...ids].flatMap(id => edit.getEvent(id) ?? []);
    const { duplicateGroups } = await analyzeSchedule(services, stored, range);
    const going = duplicateGroups
      .flatMap(({ occurrences }) => occurrences)
      .flatMap(copies => {
        const leaving = copies.filter(copy => copy.blockReason === null && chosenKeys.has(instanceKey(copy)));
        // With three copies all chosen, the one most worth keeping stays and two go. If one is
        // blocked or not chosen, it stays anyway and nothing else needs to be kept.
        const kept = leaving.length === copies.length ? mostWorthKeeping(copies) : null;
        return leaving.filter(copy => copy !== kept);
      });

    let count = 0;
    for (const [seriesId, copies] of groupBy(going, ({ event }) => event.id)) {
      const [{ event }] = copies;
      await nextTurn();
      if (event.recurrence) {
        const isOnDevice = accountTypeOf(needs.calendars, event.categoryId) === 'system';
        // The device goes first, and only days it has deleted are taken out of the series here.
        // They are not synced, as they are gone there already.
        const deleted = isOnDevice ? await deleteOnDevice(services, copies) : copies;
        // A day that can no longer be found has no start to give, so it is neither deleted nor
        // counted.
        const dates = deleted.flatMap(({ entry }) => edit.getEvent(entry.id)?.start ?? []);
        if (dates.length > 0) {
          deleteDaysFromEventSeries(edit, needs, { seriesId, dates }, { sync: !isOnDevice });
        }
        count += dates.length;
      } else {
        edit.deleteEvent(seriesId);
        count += copies.length;
      }
    }
    return count;
  });
}
