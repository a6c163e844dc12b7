import { microsPerHour } from '../../base/time/duration.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { areOfTwoTerms } from '../../courses/lessons_of_days/lesson_item.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { readBusyTimes } from './busy_times.ts';
import { briefEntryMap, findConflictGroups, getConflictGroupsSmartFreeSlots } from './conflicts.ts';
import { stripCodeFence } from './strip_code_fence.ts';

const daysAhead = 30;
/** More than that nobody reads, and two series may clash every day. */
const mostGroups = 20;
const limits = { maxFieldChars: 200 };

export const conflictEvent: ActionHandler = async request => {
  const { services, intent, askedAt, context } = request;
  request.showProgress('', '正在本地检测日程冲突...');
  const start = readAiTime(intent.startDate) ?? askedAt;
  const said = readAiTime(intent.endDate) ?? askedAt.date.addDays(daysAhead);
  // 明天下午3点 is no moment: nothing lasts as short as that.
  const end = said.isAfter(start) ? said : start.add(microsPerHour);
  // Of this month, what is still to come.
  const busy = await readBusyTimes(
    services,
    start.isBefore(askedAt) && end.isAfter(askedAt) ? askedAt : start,
    end,
  );
  // 刚加的会和别的冲突吗 is about that one.
  const asked = new Set((intent.contextMinutes ?? 0) >= 1 ? context.candidates.map(({ id }) => id) : []);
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
  await request.showAnswer('conflict-schedule', body, stripCodeFence, { holds: 'suggestions', itemIds });
  if (all.length > groups.length) {
    const text = `一共有 ${all.length} 处时间冲突，这里是最早的 ${groups.length} 处。`;
    request.addCard({ kind: 'text', text });
  }
};
