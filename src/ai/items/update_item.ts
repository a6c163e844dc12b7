import { TodoPriority } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { isSet, textForm } from '../../base/text/stored_values.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import { mergeReminderTriggers } from '../../events/model/merge_reminders.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { accountTypeOf } from '../../events/operations/calendar_rights.ts';
import { withFittingReminders } from '../../events/operations/default_reminders.ts';
import { endsBeforeStart } from '../../events/operations/item_dates.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { moveItem } from '../../events/series/move_item.ts';
import type { SeriesItem, SeriesScope } from '../../events/series/series_item.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { changeItem } from './change_item.ts';
import { readAiTime, readRule } from './read_drafts.ts';

const itemFields = ['start', 'end', 'allDay', 'title', 'description', 'location', 'reminders', 'recurrence'];

/**
 * Changes the fields that the service names, and gives what has become of the item. When it fails with a reason, the
 * item is as before.
 */
export async function updateItem(
  services: Services,
  item: AgendaItem,
  fields: JsonObject,
  scope?: SeriesScope,
): Promise<AgendaItem> {
  const isTodo = item instanceof TodoItem;
  const priority = priorityIn(item, fields);
  const isNamed = namesFields(fields) || priority !== null;
  // Either spelling will do, and the first boolean wins: 'yes' beside true gives true. False is an
  // answer too, it unticks, so the next line compares with undefined.
  const isCompleted = [fields.is_completed, fields.isCompleted].find(value => typeof value === 'boolean');
  const isTick = isTodo && isCompleted !== undefined;
  if (!isNamed && !isTick) throw new FormatError(unclearChange);

  const recurrence = readRule(fields.recurrence);
  const changed = isNamed
    ? await changeItem(services, item, {
        change(stored) {
          // The fields go onto the item that `changeItem` passes in, not onto the one that the
          // caller holds.
          const updated = withUpdate(services, stored, fields, recurrence);
          // Only a newly named rule is checked, so a new title for an item that already repeats is
          // not refused here.
          if (recurrence) refuseUnheldRepeat(services, updated);
          return updated;
        },
        ...(priority && { todoFields: { priority } }),
        // A repeat rule is always for all days, or for all later ones.
        scope: recurrence && scope !== 'future' ? 'all' : scope,
      })
    : item;
  if (isTick) await completeTodo(services, changed, isCompleted);
  // Looked up after the tick, so that the answer shows what the tick has done as well.
  return findItemById(services, changed.id) ?? changed;
}

/** Like `updateItem`, for a proposal that is stored nowhere yet. */
export function updateDraft(services: Services, draft: AgendaItem, fields: JsonObject): AgendaItem {
  // Completion is not read for a draft: an answer that names nothing else throws as unclear.
  const priority = priorityIn(draft, fields);
  if (!namesFields(fields) && priority === null) throw new FormatError(unclearChange);
  const recurrence = readRule(fields.recurrence);
  if (!(draft instanceof TodoItem)) return withUpdate(services, draft, fields, recurrence);
  return withUpdate(services, draft, fields, recurrence).copyWith({ priority: priority ?? undefined });
}

const unclearChange = '没听明白要改成什么，请换个说法';

function namesFields(fields: JsonObject): boolean {
  return itemFields.some(name => textForm(fields[name]) !== null);
}

function priorityIn(item: AgendaItem, fields: JsonObject): TodoPriority | null {
  // A priority named for an event is ignored, so alone it makes no change.
  return item instanceof TodoItem ? TodoPriority.read(fields.priority) : null;
}

function withUpdate<Item extends SeriesItem<Item>>(
  services: Services,
  item: Item,
  fields: JsonObject,
  recurrence: RecurrenceRule | null,
): Item {
  const changed = withFields(item, fields).copyWith({ recurrence: recurrence ?? undefined });
  // Comes after the times and the all-day mark are settled, as it compares the old item with the
  // new one.
  const updated = withFittingReminders(services, item, changed);
  validateAiUpdate(updated, fields);
  return updated;
}

/** Throws what is wrong, in words for the user. */
function validateAiUpdate(item: CalendarItem, fields: JsonObject): void {
  // `withTimes` treats an unreadable time like one that was not named. Without this check a start
  // such as 'soon' would leave the item where it is and still pass as a success.
  for (const name of ['start', 'end']) {
    const isGiven = textForm(fields[name]) !== null;
    if (isGiven && !readAiTime(fields[name])) {
      throw new FormatError(`AI 返回了无效的${name} 日期，原事项未修改。`);
    }
  }
  if (item.title.trim() === '' || endsBeforeStart(item)) {
    throw new FormatError('事项标题或起止时间无效，原事项未修改。');
  }
}

function withFields<Item extends SeriesItem<Item>>(item: Item, fields: JsonObject): Item {
  // Times come first, because the reminders below are merged into those of the moved item.
  const moved = withTimes(item, fields);
  return moved.copyWith({
    title: textForm(fields.title) ?? undefined,
    description: textForm(fields.description) ?? undefined,
    location: textForm(fields.location) ?? undefined,
    reminders: mergeReminderTriggers(moved.reminders, fields.reminders),
  });
}

/**
 * Changes the times, given in those of the user's clock. The item keeps its own zone, and its length unless a new end
 * is named.
 */
function withTimes<Item extends SeriesItem<Item>>(item: Item, fields: JsonObject): Item {
  const [start, end] = [newStart(item, fields.start), readAiTime(fields.end)];
  const isSaid = typeof fields.allDay === 'boolean' || typeof fields.allDay === 'number';
  // When nothing is said, an all-day item stays so unless the new start has a time: 15:00 turns it
  // into a timed one. A timed item becomes all-day only when that is said.
  const allDay = isSaid ? isSet(fields.allDay) : item.allDay && (!start || start.isMidnight);
  const from = start ?? item.deviceStart();
  // Nothing to move: there is no start at all, or neither a time nor a change of the all-day mark
  // was named.
  if (!from || (!start && !end && allDay === item.allDay)) return item;
  // The length of an all-day item makes no sense for a timed one, so it gets an hour: 15:00 to
  // 16:00.
  const usualEnd = item.allDay && !allDay ? from.add(microsPerHour) : undefined;
  return moveItem(item, { start: from, end: end ?? usualEnd, allDay });
}

/** The new start; a day without a time moves the item to that day. */
function newStart(item: CalendarItem, value: unknown) {
  const start = readAiTime(value);
  const before = item.deviceStart();
  // Digits and hyphens only: '2027-05-03' is a day, '2027-05-03 15:00' is not.
  const isDay = /^\s*[\d-]+\s*$/.test(String(value));
  // Moving by whole days keeps the time of day: an item on 3 May at 15:00 given '2027-05-05' lands
  // on 5 May at 15:00.
  return start && before && isDay ? before.addDays(start.daysSince(before)) : start;
}

function refuseUnheldRepeat(services: Services, item: CalendarItem): void {
  if (!(item instanceof CalendarEvent)) return;
  const type = accountTypeOf(services.get(calendarAccountManagerKey), item.categoryId);
  // Local calendars are not asked; for other accounts the type decides which rules can be held.
  const reason = type === 'local' ? null : unheldRepeat(item, type);
  if (reason !== null) throw new RefusedChangeError(reason);
}

/** Ticks a todo as it is done by hand: earlier days and linked trackers may have their say. */
async function completeTodo(services: Services, { id, recurrence }: AgendaItem, isCompleted: boolean) {
  const ticks = services.get(todoTicksKey);
  const todo = ticks.findTodo(id);
  const showsDay = recurrence === null;
  const isDone = todo && todo.isCompletedFor(ticks.dayOf(todo, id, { showsDay })) === isCompleted;
  if (!isDone && !(await ticks.toggleTodoCompletion(id, { showsDay }))) {
    throw new RefusedChangeError('没有改变完成状态');
  }
}
