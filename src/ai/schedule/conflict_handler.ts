/*
 * Answers a question about clashes in the calendar. It reads the busy times of the period, groups
 * what overlaps and ends early when nothing clashes. Otherwise it works out free times and
 * possible moves here and passes them on with the groups, so that the answer can pick a move by
 * its number. The moves themselves are held as suggestions, with the ids and times needed to carry
 * them out.
 */
import { microsPerHour } from '../../base/time/duration.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { areOfTwoTerms } from '../../courses/lessons_of_days/lesson_item.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { spanText } from '../rules/schedule/busy_times.ts';
import { timeText } from '../words/said_dates.ts';
import { type BusyTimes, readBusyTimes } from './busy_times.ts';
import { briefEntryMap, findConflictGroups, getConflictGroupsSmartFreeSlots } from './conflicts.ts';
import { freeTimeFor } from './free_time_for.ts';
import { stripCodeFence } from './strip_code_fence.ts';
import type { Suggestion } from './suggestion.ts';

const daysAhead = 30;
/** Nobody reads more clashes, and two series may clash every day. */
const mostGroups = 20;
const limits = { maxFieldChars: 200 };

const mostOffers = 24;

/** Works out moves that would end the clashes. Whoever answers only chooses among them. */
async function movesOutOf(
  { services, askedAt }: ActionRequest,
  groups: readonly BusyTimes[],
): Promise<readonly Suggestion[]> {
  // Entries that findItemById does not find get no move.
  const items = groups.flat().filter(({ id }) => findItemById(services, id) !== null);
  const starts = items.map(({ start }) => start).sort((a, b) => a.compareTo(b));
  const [first, last] = [starts[0], starts.at(-1)];
  if (!first || !last) return [];
  // freeTimeFor looks at seven days from the day of an item, so the busy times must reach at least
  // that far past the last start.
  const busy = await readBusyTimes(services, first.date, last.date.addDays(8));
  return items.slice(0, mostOffers).flatMap((item, index) => {
    const free = freeTimeFor(item, busy, askedAt);
    // Numbers come from the place in the list, so an item without free time leaves a gap, as in 1,
    // 3.
    if (!free) return [];
    const text = `把${item.title}改到${dayText(free.start)} ${spanText(free)}`;
    const fields = { start: timeText(free.start), end: timeText(free.end) };
    return { id: String(index + 1), action: 'update', text, eventIds: [item.id], fields };
  });
}

export const conflictEvent: ActionHandler = async request => {
  const { services, intent, askedAt, context } = request;
  request.showProgress('', '正在本地检测日程冲突...');
  const start = readAiTime(intent.startDate) ?? askedAt;
  // Without an end, the period runs to the beginning of the 30th day after today.
  const said = readAiTime(intent.endDate) ?? askedAt.date.addDays(daysAhead);
  // A single moment, as in 明天下午3点, stands for an hour.
  const end = said.isAfter(start) ? said : start.add(microsPerHour);
  // Of a period that has begun, only the rest counts.
  const busy = await readBusyTimes(
    services,
    start.isBefore(askedAt) && end.isAfter(askedAt) ? askedAt : start,
    end,
  );
  // 刚加的会和别的冲突吗 is only about clashes of the items that were just shown or made.
  const asked = new Set((intent.contextMinutes ?? 0) >= 1 ? context.candidates.map(({ id }) => id) : []);
  // With nothing asked for in particular, every group counts. Otherwise one entry in question is
  // enough to keep its whole group.
  const all = findConflictGroups(busy, areOfTwoTerms(services.get(courseManagerKey))).filter(
    group => asked.size === 0 || group.some(({ id }) => asked.has(id)),
  );
  if (all.length === 0) return request.addAssistantText('未检测到任何日程冲突。');
  const groups = all.slice(0, mostGroups);
  request.showProgress('conflictEvent');
  const body = {
    conflictGroups: JSON.stringify(
      groups.map(group => truncateItemsForService(group.map(briefEntryMap), limits).items),
    ),
    freeSlots: JSON.stringify(getConflictGroupsSmartFreeSlots(busy, groups)),
  };
  const itemIds = groups.flat().map(({ id }) => id);
  const suggestions = await movesOutOf(request, groups);
  // The offers hold number and text alone, while event ids and new times go into the parts.
  const offers = JSON.stringify(suggestions.map(({ id, text }) => `${id} ${text}`));
  const parts = { holds: 'suggestions', itemIds, suggestions } as const;
  await request.showAnswer('conflict-schedule', { ...body, offers }, stripCodeFence, parts);
  // Comes after the answer, which was given the first 20 groups alone.
  if (all.length > groups.length) {
    const text = `一共有 ${all.length} 处时间冲突，这里是最早的 ${groups.length} 处。`;
    request.addCard({ kind: 'text', text });
  }
};
