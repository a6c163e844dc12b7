/*
 * Turns stored items, calendars and forecasts into short lines and small objects for a model, with
 * long ids swapped for numbers. `ShortIds` is the shared state: `itemLines`, `calendarLines` and
 * `briefObject` call `of` while they write, and `restored` can undo only what that same instance
 * has handed out. `itemLines` puts each line together from `nameOf`, `timesOf` and `statesOf`.
 */
import { sentObject, sentObjects } from '../../../src/ai/rules/sent_data.ts';
import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { isSet, textForm } from '../../../src/base/text/stored_values.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';
import { clockText } from '../../../src/calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../src/calendar_core/days/weeks.ts';

const longestTitle = 40;

/** Short ids in place of long ones: a model copies #12 with fewer mistakes, and reads it faster. */
export class ShortIds {
  /**
   * The place in this list is the number, so entries may only be added at the end. Removing or
   * sorting them would make numbers already written point to other ids.
   */
  private readonly ids: string[] = [];

  of(id: unknown): string {
    const text = String(id);
    const known = this.ids.indexOf(text);
    // `push` returns the new length, so the first id becomes #1 and the second #2, while a
    // repeated one keeps its number.
    return `#${known < 0 ? this.ids.push(text) : known + 1}`;
  }

  /** The answer with the long ids put back. */
  restored(value: unknown): unknown {
    // Only a string that is wholly a short id is replaced: #2 reads index 1. Other text leads to
    // index NaN and #0 to index -1, which hold nothing, so both come back unchanged.
    if (typeof value === 'string') return this.ids[Number(/^#(\d+)$/.exec(value)?.[1]) - 1] ?? value;
    if (Array.isArray(value)) return value.map(each => this.restored(each));
    if (typeof value !== 'object' || value === null) return value;
    return Object.fromEntries(Object.entries(value).map(([name, each]) => [name, this.restored(each)]));
  }
}

/**
 * Lines such as 2027-01-08 周五, and below it #3 看牙 15:00-16:00 for each item of that day. Without `ids`, the model
 * cannot choose any of them.
 */
export function itemLines(list: unknown, ids?: ShortIds): readonly string[] {
  let lastDay = '';
  return sentObjects(list).flatMap(item => {
    const [day, time] = timesOf(item);
    const line = [ids?.of(item.id), nameOf(item), time, statesOf(item)].filter(Boolean).join(' ');
    // Compares with the item just before, so a list that is not grouped by day repeats its
    // headings.
    const isSameDay = day === lastDay;
    lastDay = day;
    return isSameDay ? line : [`${day || '没有日期'}：`, line];
  });
}

function nameOf({ title, special_type: kind }: JsonObject): string {
  const name = (textForm(title) ?? '').replace(/\s+/g, ' ').slice(0, longestTitle);
  return kind ? `${name}（${kind}）` : name;
}

function statesOf(item: JsonObject): string {
  const isDone = isSet(item.is_completed ?? item.isCompleted);
  const states = [
    'priority' in item && '待办',
    item.priority === 'high' && '高优先级',
    isDone ? '已完成' : isSet(item.is_overdue) && '已过期',
  ];
  return states.filter(Boolean).join('，');
}

function timesOf({ start: from, due_date: due, end: until, allDay }: JsonObject): readonly [string, string] {
  // Nineteen characters reach up to the seconds, as in 2027-01-08T15:00:00; fractions and a zone
  // are cut off.
  const [start, end] = [from ?? due, until].map(time => DateTime.parse(String(time ?? '').slice(0, 19)));
  if (!start) return ['', ''];
  const day = `${start.formatDateKey()} ${weekdayLabel(start.weekday, '周')}`;
  const last = end && !end.isSameDay(start) ? `到 ${end.formatDateKey()}` : '';
  if (isSet(allDay) || (start.isMidnight && !end)) return [day, last];
  // 15:00 to 16:00 on one day gives 15:00-16:00. An end on the next day gives 15:00 到 2027-01-09,
  // without its clock time.
  return [day, `${clockText(start)}${end && !last ? `-${clockText(end)}` : ''} ${last}`.trim()];
}

export function calendarLines(list: unknown, ids: ShortIds): readonly string[] {
  return sentObjects(list).map(({ id, name }) => `${ids.of(id)} ${name}`);
}

/** A line for each day of a forecast. */
export function weatherLines(forecast: unknown): readonly string[] {
  const { days, ...byDate } = sentObject(forecast);
  const lines = sentObjects(days).map(
    ({ date, wea, weaDay, tem1, tem2 }) => `${date} ${weaDay || wea} ${tem2}~${tem1}°`,
  );
  return [...lines, ...Object.values(byDate).filter(text => typeof text === 'string')].slice(0, 15);
}

/** The named fields of an item, without the empty ones, and with short ids. */
export function briefObject(item: JsonObject, names: readonly string[], ids: ShortIds): JsonObject {
  // Zero is kept, since it can be a real value; false is dropped like an empty field.
  const isSaid = ([, value]: [string, unknown]) =>
    ![null, undefined, '', false].includes(value as never) && !(Array.isArray(value) && value.length === 0);
  const fields = names.map((name): [string, unknown] => [name, item[name]]).filter(isSaid);
  // Matches a whole last word, so course_uuid and occurrence_key get short ids but keyword does
  // not.
  const isId = (name: string) => /(?:^|_)(?:id|uuid|key)$/.test(name);
  return Object.fromEntries(fields.map(([name, value]) => [name, isId(name) ? ids.of(value) : value]));
}
