import type { JsonObject } from '../../base/text/json_object.ts';
import { parseAlmanacQuery, parseAuspiciousDayQuery } from './almanac_questions.ts';
import { answerChat } from './chat.ts';
import { parseCourseOperation } from './courses/course_operation.ts';
import { recognizeCourses } from './courses/recognize_courses.ts';
import {
  calculateDateParams,
  countWorkdaysParams,
  daysBetweenParams,
  listSpecialWorkdaysParams,
  lunarToSolarParams,
  solarToLunarParams,
} from './date_questions.ts';
import { resolveFollowUp } from './follow_up.ts';
import { parseHolidayDateParams, parseLeaveParams } from './holiday_questions.ts';
import { readIntentions } from './intention/intention.ts';
import { extractSchedule } from './items/schedule_drafts.ts';
import { extractSpecialEvent } from './items/special_event.ts';
import { todosInText } from './items/todos_in_text.ts';
import { type Question, readQuestion } from './question.ts';
import { analyzeRecord } from './records/analyze_record.ts';
import { extractNote } from './records/extract_note.ts';
import { extractRecord } from './records/extract_record.ts';
import { localDataOperation } from './records/local_data_operation.ts';
import { conflictSchedule } from './schedule/conflict_schedule.ts';
import { querySchedule } from './schedule/query_schedule.ts';
import { summarizeSchedule } from './schedule/summarize_schedule.ts';
import { describeSpecialDays } from './special_days.ts';
import { describeTodoSuggestion } from './todo_suggestion.ts';
import { describeWeather, parseWeatherQuery } from './weather_questions.ts';

/**
 * What a skill answers without a model: Markdown for a skill that streams, else the value whose JSON is the answer.
 * `undefined` when the question is not understood as a whole.
 */
export type RuleAnswer = string | object | undefined;

export function answerByRules(skill: string, body: JsonObject): RuleAnswer {
  // These come with data, but without a question.
  if (skill === 'recognize-course') return recognizeCourses(body);
  if (skill === 'analyze-record') return analyzeRecord(body);
  const question = readQuestion(body);
  if (!question) return undefined;
  const meant = resolveFollowUp(question.text, question.earlier, question.now.date);
  const read = (asked: Question) => rules.get(skill)?.(asked, body);
  const answer = read(meant === null ? question : { ...question, typed: meant, text: meant });
  // A short question stores nothing: 爸爸呢, after 妈妈生日是3月5日, asks for a birthday.
  const isStored = skill === 'intention' && /"action":"create_(?!record)/.test(JSON.stringify(answer));
  return meant !== null && isStored ? read(question) : answer;
}

const rules = new Map<string, (question: Question, body: JsonObject) => RuleAnswer>(
  Object.entries({
    intention: readIntentions,
    chat: answerChat,
    'calculate-date': calculateDateParams,
    'days-between': daysBetweenParams,
    'solar-to-lunar': solarToLunarParams,
    'lunar-to-solar': lunarToSolarParams,
    'list-special-workdays': listSpecialWorkdaysParams,
    'count-workdays': countWorkdaysParams,
    'parse-holiday-date-params': parseHolidayDateParams,
    'parse-leave-params': parseLeaveParams,
    'parse-almanac-query': parseAlmanacQuery,
    'parse-auspicious-day-query': parseAuspiciousDayQuery,
    'parse-weather-query': parseWeatherQuery,
    'query-weather': describeWeather,
    'query-special-events': describeSpecialDays,
    'suggest-todo': describeTodoSuggestion,
    'extract-schedule': extractSchedule,
    'extract-todos': todosInText,
    // What the app makes of the words and the forecast is right.
    'check-weather-condition': () => ({}),
    'extract-special-event': extractSpecialEvent,
    'extract-note': extractNote,
    'extract-record': extractRecord,
    'query-schedule': querySchedule,
    'conflict-schedule': conflictSchedule,
    'summarize-schedule': summarizeSchedule,
    'local-data-operation': localDataOperation,
    'parse-course-operation': parseCourseOperation,
  }),
);
