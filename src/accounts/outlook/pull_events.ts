import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { mergedEventsOf } from '../sync/merged_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { RefusedChanges } from '../sync/refused_changes.ts';
import { calendarPath, fetchChanges, outlookSyncWindow, outlookSyncWindowKey } from './fetch_changes.ts';
import { Graph } from './graph.ts';
import { byRemoteId, EventMerge } from './merge_events.ts';
import { withRingingMinutes } from './reminder_view.ts';

interface Pull {
  readonly category: CalendarCategory;
  readonly account: CalendarAccount;
  readonly run: SyncRun;
}

/** Before the months that were asked about and the place where the next changes begin. */
const cursorMark = 'cvcal-view|';

/** Brings the events of a calendar in step with Outlook. */
export async function syncOutlookCategory(services: Services, pull: Pull): Promise<boolean> {
  const { category, account, run } = pull;
  const events = services.get(eventManagerKey);
  await events.whenLoaded();
  await services.get(syncQueueManagerKey).whenLoaded();
  const before = byRemoteId(events.eventsOfCategory(category.id));
  const graph = new Graph(services, account);
  const window = outlookSyncWindow(services.get(deviceKey).clock.instant);
  const mark = `${cursorMark}${outlookSyncWindowKey(window)}|`;
  const { ctag } = category;
  const cursor = ctag?.startsWith(mark) ? ctag.slice(mark.length) : '';
  const fetched = await fetchChanges(graph, calendarPath(category.id), before, { cursor, window });
  const found = await withRingingMinutes(graph, [...fetched.found.values()]);
  const refused = new RefusedChanges(services.get(syncQueueManagerKey));
  const merged = await events.change(async edit => {
    const merge = new EventMerge(services, category, refused, { before, gone: fetched.gone });
    await inTurns(found, event => merge.take(event));
    for (const id of fetched.gone) merge.remove(id);
    if (run.shouldStop()) return null;
    const [saved, deletedIds] = [[...merge.saved.values()], [...merge.deletedIds]];
    await mergedEventsOf(services).store(edit, category, { saved, deletedIds });
    return merge;
  });
  if (merged) await refused.note();
  if (!merged || run.shouldStop()) return false;
  const next = mark + fetched.cursor;
  if (next !== ctag && !merged.isBehind) await storeCursor(services, pull, next);
  return true;
}

function storeCursor(services: Services, { account, category }: Pull, ctag: string): Promise<void> {
  return services.get(calendarAccountManagerKey).updateAccount(account.id, current =>
    current.copyWith({
      calendars: current.calendars.map(calendar =>
        calendar.id === category.id ? calendar.copyWith({ ctag }) : calendar,
      ),
    }),
  );
}
