import { generateChecklist } from '../breakdown/checklist_handler.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { manageCourse, queryCourse } from '../courses/course_handlers.ts';
import { queryAlmanac, queryAuspiciousDay } from '../dates/almanac_handlers.ts';
import { chat, processText, queryCycle } from '../dates/chat_handlers.ts';
import {
  calculateDate,
  countWorkdays,
  daysBetween,
  getLocalTime,
  listSpecialWorkdays,
  lunarToSolar,
  solarToLunar,
} from '../dates/date_handlers.ts';
import { planLeave, queryHolidayDate } from '../dates/holiday_handlers.ts';
import { specialDaysHandler } from '../dates/special_days_handler.ts';
import { suggestTodo } from '../dates/suggest_todo_handler.ts';
import { queryWeather } from '../dates/weather_handler.ts';
import { setReminder, updateEvent } from '../items/change_handlers.ts';
import { conditionalCreate } from '../items/conditional_create_handler.ts';
import { createFromTextHandler, extractTodos } from '../items/create_handlers.ts';
import { batchDeleteEvent, deleteEvent } from '../items/delete_handlers.ts';
import { createNote } from '../records/create_note_handler.ts';
import { createRecord } from '../records/create_record_handler.ts';
import { createSpecial } from '../records/create_special_handler.ts';
import { manageNote, manageRecord, queryNote, queryRecord } from '../records/local_data_handlers.ts';
import { conflictEvent } from '../schedule/conflict_handler.ts';
import { planEvent } from '../schedule/plan_handler.ts';
import { queryEvent, queryTodo } from '../schedule/query_handlers.ts';
import { summarizeEvent } from '../schedule/summarize_handler.ts';

/** The handler of each action. Nothing suggests or leads to an action without one. */
export const actionHandlers: ReadonlyMap<string, ActionHandler> = new Map(
  Object.entries({
    calculate_date: calculateDate,
    get_local_time: getLocalTime,
    days_between: daysBetween,
    solar_to_lunar: solarToLunar,
    lunar_to_solar: lunarToSolar,
    list_special_workdays: listSpecialWorkdays,
    count_workdays: countWorkdays,
    query_holiday_date: queryHolidayDate,
    plan_leave: planLeave,
    query_almanac: queryAlmanac,
    query_auspicious_day: queryAuspiciousDay,
    query_weather: queryWeather,
    query_cycle: queryCycle,
    query_birthday: specialDaysHandler('birthday'),
    query_anniversary: specialDaysHandler('anniversary'),
    query_countdown: specialDaysHandler('countdown'),
    suggest_todo: suggestTodo,
    create: createFromTextHandler,
    conditional_create: conditionalCreate,
    extract_todos: extractTodos,
    update: updateEvent,
    pending_update: updateEvent,
    delete: deleteEvent,
    batch_delete: batchDeleteEvent,
    set_reminder: setReminder,
    create_birthday: createSpecial,
    create_anniversary: createSpecial,
    create_countdown: createSpecial,
    create_note: createNote,
    create_record: createRecord,
    query_note: queryNote,
    query_record: queryRecord,
    manage_note: manageNote,
    manage_record: manageRecord,
    generate_checklist: generateChecklist,
    split_todo: generateChecklist,
    query_course: queryCourse,
    manage_course: manageCourse,
    query: queryEvent,
    query_todo: queryTodo,
    conflict: conflictEvent,
    summarize: summarizeEvent,
    plan: planEvent,
    chat,
    process_text: processText,
  }),
);
