/*
 * Turns what an app's services hold for a user into one plain text, so that two states of the data
 * can be compared as strings. The table pairs each heading with a function that asks one or more
 * services and returns lines; shownData runs these in the order of the table and joins the
 * sections that have lines. The helpers at the end turn times, colours and reminders into words.
 * They may return null, undefined or an empty string for what is absent, because line drops such
 * values when it joins the rest.
 */
import { deviceKey } from '../../src/app_state/device_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { appSettingsKey } from '../../src/app_state/settings/app_settings.ts';
import { settingNames, settingsTable } from '../../src/app_state/settings/settings_table.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { holidayManagerKey } from '../../src/calendar_core/festivals/holiday_manager.ts';
import { courseManagerKey } from '../../src/courses/data/course_manager.ts';
import { termLessonsKey } from '../../src/courses/lessons_of_days/term_lessons.ts';
import { formatCyclePeriodDates } from '../../src/cycle/rules/cycle_statistics.ts';
import { cycleManagerKey } from '../../src/cycle/store/cycle_manager.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import type { CalendarItem } from '../../src/events/model/calendar_item.ts';
import type { EventReminder } from '../../src/events/model/event_reminder.ts';
import { agendaItemsKey } from '../../src/events/range/agenda_items.ts';
import { builtInEventReminderStoreKey } from '../../src/events/range/built_in_event_reminder_store.ts';
import { isBuiltinDayItem } from '../../src/events/range/builtin_day_key.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { formDraftsKey } from '../../src/form_parts/drafts/form_drafts.ts';
import { noteGroupsKey, recordGroupsKey, recordTagsKey } from '../../src/groups/store/entity_group_store.ts';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import { arrangeManagerKey } from '../../src/special_days/shifts/store/arrange_manager.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { todoAccountStoreKey } from '../../src/todos/store/todo_account_store.ts';
import { todoTagManagerKey } from '../../src/todos/store/todo_tag_manager.ts';
import { lifeSettingsKey } from '../../src/tools/progress/life_settings.ts';
import { recordManagerKey } from '../../src/trackers/data/record_manager.ts';

/** What the app shows of the user's data, a line for each thing. A later version must show the same. */
const parts: Readonly<Record<string, (services: Services) => readonly string[]>> = {
  // An account's line comes first, and its calendars follow with a dash. Only a calendar that is
  // switched off gets a word for its state, so an enabled one ends with its colour.
  日历: services =>
    services
      .get(calendarAccountManagerKey)
      .accounts.flatMap(account => [
        line(account.displayName, account.username, account.password),
        ...account.calendars.map(one => line('-', one.name, hex(one.color), !one.isEnabled && '不显示')),
      ]),

  // Nothing is sorted here, so a change in the order that the manager keeps also changes the text.
  日程: services => services.get(eventManagerKey).events.map(itemLine),

  待办: services =>
    services
      .get(todoManagerKey)
      .todos.map(todo =>
        line(
          itemLine(todo),
          ...[todo.isCompleted && '已完成', todo.priority, todo.listId, ...todo.tagIds],
          ...todo.checklist.map(({ content, isCompleted }) => `${isCompleted ? '✓' : '○'}${content}`),
          todo.trackingLink?.projectName,
        ),
      ),

  '六月、七月': services =>
    services
      .get(agendaItemsKey)
      .viewEntriesOfRange(DateTime.wall(2025, 6), DateTime.wall(2025, 7, 31))
      .filter(entry => !isBuiltinDayItem(entry))
      .map(({ start, end, title, completed }) => line(timeOf(start), timeOf(end), title, completed && '✓')),

  // Lists and tags go through the same code. Where a label has no parentId property at all, the
  // check gives false, and line leaves it out.
  清单和标签: services =>
    [...services.get(todoAccountStoreKey).allTodoLists, ...services.get(todoTagManagerKey).tags].map(label =>
      line(label.name, hex(label.color), 'parentId' in label && label.parentId),
    ),

  便签: services =>
    services.get(noteManagerKey).notes.map(note => {
      // A group that isn't found gives undefined here, so the note is still shown, just without a
      // group name.
      const group = services.get(noteGroupsKey).findGroup(note.groupUuid)?.name;
      return line(note.title, note.content, group, note.tag, timeOf(note.date), marksOf(note));
    }),

  // Records are found by the name of their tracker, not by an id, so a renamed tracker shows its
  // records only if they can be found under the new name.
  追踪: services => {
    const trackers = services.get(recordManagerKey);
    return trackers.categoriesInDisplayOrder.flatMap(item => [
      line(
        ...[item.name, services.get(recordGroupsKey).findGroup(item.groupUuid)?.name],
        ...[trackers.tagNameOf(item), item.isCheckIn && '打卡', hex(item.colorValue), marksOf(item)],
      ),
      ...trackers
        .recordsOfName(item.name)
        .map(record => line('-', timeOf(record.time), record.value, record.unit, record.type, record.desc)),
    ]);
  },

  // The default group's name is listed even if there are no other groups, so this heading is in
  // every text.
  分组: services =>
    [noteGroupsKey, recordGroupsKey, recordTagsKey].flatMap(key => {
      const { defaultGroupName, groups } = services.get(key);
      return [defaultGroupName, ...groups.map(group => line('-', group.name, hex(group.color)))];
    }),

  生理周期: services => {
    const cycles = services.get(cycleManagerKey);
    const { estimate, privateReminder, reminderSettings } = cycles;
    // The flag menstruating is made a string first: as a plain false it would vanish from the
    // line, while 'false' stays. The last line may come out empty, when there is no estimate,
    // reminder or shown setting; the filter removes it, so that a user without cycle data gets no
    // heading.
    return [
      ...cycles.periods.map(period => line(formatCyclePeriodDates(period), period.notes)),
      ...cycles.dayRecords.map(({ date, menstruating, summaryItems, notes }) =>
        line('-', timeOf(date), `${menstruating}`, ...summaryItems.map(({ text }) => text), notes),
      ),
      line(timeOf(estimate.nextStart), privateReminder?.id, reminderSettings.show && '显示'),
    ].filter(Boolean);
  },

  /** Only festivals that the user has changed: later versions may bring others. */
  节日: services =>
    services
      .get(holidayManagerKey)
      .holidays.filter(({ name, isStar }) => isStar || name === '祭祖')
      .map(({ name, type, month, day, enable }) => line(name, type, `${month}-${day}`, !enable && '不显示')),

  // Lessons are asked for one fixed week in June 2025 for each timetable, which keeps the text
  // independent of today's date. The current timetable is recognised by identity, so the manager
  // must give the same object in both places.
  课程表: services => {
    const courses = services.get(courseManagerKey);
    return courses.timetables.flatMap(term => [
      line(term.name, timeOf(term.termStart), term === courses.currentTimetable && '显示'),
      ...services
        .get(termLessonsKey)
        .lessonsBetween(term, DateTime.wall(2025, 6, 16), DateTime.wall(2025, 6, 22))
        .map(({ course, start, location }) =>
          line('-', timeOf(start), course.name, course.teacher, location),
        ),
    ]);
  },

  排班: services =>
    services.get(arrangeManagerKey).plans.flatMap(plan => [
      line(plan.name, plan.enable && '显示'),
      ...[16, 17, 18, 19, 20].map(day => {
        // Each plan is asked for five fixed days, so the text covers the computed shifts as well
        // as the stored plan.
        const { name, time, adjusted } = plan.dayEntry(DateTime.wall(2025, 6, day));
        return line('-', `${day}日`, name, time, adjusted && '调整');
      }),
    ]),

  其他: services => {
    // A stand-alone item with just enough fields to ask the store which reminders it has for a
    // solar term.
    const solstice = { categoryId: 'default_category_solar_term', id: '', title: '夏至' };
    const { told } = services.get(deviceKey).reminders;
    // Apart from the told reminders, these lines are there even without data. A draft that is read
    // as undefined leaves the bare label, since JSON.stringify then gives undefined and line drops
    // it.
    return [
      ...told.value.map(({ reminder, state }) => line(reminder.title, state)),
      line('夏至', ...services.get(builtInEventReminderStoreKey).remindersFor(solstice).map(reminderText)),
      line('草稿', JSON.stringify(services.get(formDraftsKey).read('event'))),
      line('生日', JSON.stringify(services.get(lifeSettingsKey).loadLifeSettings())),
      line('戒烟', services.get(recordManagerKey).isLocked('戒烟') && '锁定'),
    ];
  },

  /** Only settings that the user has chosen: later versions have more of them, in another order. */
  设置: services => {
    const settings = services.get(appSettingsKey);
    const lines = settingNames.flatMap(name => {
      // Values are compared as JSON, because two equal lists or objects would differ under ===. A
      // setting that was changed and then put back to its initial value counts as not chosen.
      const chosen = JSON.stringify(settings[name]);
      return chosen === JSON.stringify(settingsTable[name].initial) ? [] : `${name} ${chosen}`;
    });
    return lines.sort();
  },
};

/**
 * Each section ends with an empty string, so joining leaves a blank line between sections: '# A',
 * 'x' and '# B', 'y' become "# A\nx\n\n# B\ny\n".
 */
export function shownData(services: Services): string {
  return Object.entries(parts)
    .map(([name, linesOf]) => ({ name, lines: linesOf(services) }))
    .filter(({ lines }) => lines.length > 0)
    .map(({ name, lines }) => [`# ${name}`, ...lines, ''].join('\n'))
    .join('\n');
}

/**
 * Joins what is truthy with single spaces: line('-', 'Run', false, undefined, '5') gives '- Run
 * 5'. The string '0' is kept, as only the empty string is falsy.
 */
function line(...texts: readonly (string | false | null | undefined)[]): string {
  return texts.filter(Boolean).join(' ');
}

/**
 * Missing reminders and an empty list of them look the same in the result.
 */
function itemLine(item: CalendarItem): string {
  return line(
    ...[item.title, timeOf(item.start), item.startTimezone, timeOf(item.end), item.endTimezone],
    ...[item.allDay && '全天', item.location, item.description, item.star && '★', hex(item.color)],
    ...(item.reminders ?? []).map(reminderText),
  );
}

/**
 * An offset of 900_000_000 gives 提醒15分钟. The quotient isn't rounded, so a part of a minute would
 * show as a fraction.
 */
function reminderText({ trigger }: EventReminder): string {
  return `提醒${trigger.offset / 60_000_000}分钟`;
}

/**
 * Gives an empty string when neither mark is set, which the calling line then drops without
 * leaving a double space.
 */
function marksOf({ isStar, isLock }: { readonly isStar: boolean; readonly isLock: boolean }): string {
  return line(isStar && '★', isLock && '锁定');
}

/**
 * Sixteen characters reach to the minute, as in 2025-06-02T10:00; seconds and whatever follows are
 * cut off.
 */
function timeOf(time: DateTime | null): string | undefined {
  return time?.toIso().slice(0, 16);
}

/**
 * Compares with null and not by truthiness, so the colour 0 is shown as '0'. There is no padding:
 * 255 gives 'ff'.
 */
function hex(color: number | null): string | null {
  return color === null ? null : color.toString(16);
}
