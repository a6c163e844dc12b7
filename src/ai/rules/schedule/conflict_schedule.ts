import type { JsonObject } from '../../../base/text/json_object.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { dayText } from '../../../calendar_core/days/date_texts.ts';
import { readSentItems } from '../items/sent_items.ts';
import type { Question } from '../question.ts';
import { sentList, sentObjects } from '../sent_data.ts';
import { busyItems, minutesOf, spanText, type TimeSpan } from './busy_times.ts';

/** Tells what clashes, and when there would be time instead. */
export function conflictSchedule(_: Question, { conflictGroups, freeSlots }: JsonObject): string | undefined {
  const groups = sentList(conflictGroups).map(group => busyItems(readSentItems(group)));
  if (groups.length === 0) return undefined;
  const slots = sentObjects(freeSlots);
  const parts = groups.map((group, index) => {
    const lines = group.map(item => `- ${spanText(item)} ${item.title}`);
    const [first] = group;
    const spans = sentObjects(slots[index]?.slots).flatMap(slot => {
      const [start, end] = [slot.start, slot.end].map(time => DateTime.parse(String(time).slice(0, 19)));
      return start && end ? [{ start, end }] : [];
    });
    // Within the free time, one thing would have to follow the other.
    const hasRoom = totalOf(spans) >= totalOf(group);
    return [
      `**${first ? dayText(first.start) : ''}**`,
      lines.join('\n'),
      hasRoom ? `把它们先后排开，${spans.map(spanText).join('、')} 放得下。` : '可以把其中一项改到别的时间。',
    ].join('\n\n');
  });
  return [`有 ${groups.length} 处时间冲突：`, ...parts].join('\n\n');
}

function totalOf(spans: readonly TimeSpan[]): number {
  return spans.reduce((sum, span) => sum + minutesOf(span), 0);
}
