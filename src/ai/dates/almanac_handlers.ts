import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { scanAuspiciousDays } from '../../tools/almanac/scan_auspicious_days.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { postNextStepHints } from '../routing/next_step_hints.ts';
import { canonicalAlmanacActivity, formatAlmanacAnswer, formatAuspiciousDays } from './almanac_answers.ts';
import { explainFailure, rememberAnswer } from './answer_steps.ts';
import { parseAiDate } from './tool_dates.ts';

export const queryAlmanac: ActionHandler = async request => {
  request.showProgress('queryAlmanac');
  const read = await readQuestion(request, 'parse-almanac-query', '黄历查询失败：');
  const date = parseAiDate(read.target_date) ?? request.askedAt.date;
  const text = formatAlmanacAnswer(date, textForm(read.activity) ?? '');
  rememberAnswer(request, text, '黄历查询');
  request.addMarkdownMessage(text);
  request.addNavigationLink('去看看黄历', { destination: 'almanac', date });
  postNextStepHints(request, request.intent.nextActions);
};

const searchedDays = 30;

export const queryAuspiciousDay: ActionHandler = async request => {
  request.showProgress('queryAuspiciousDay');
  const read = await readQuestion(request, 'parse-auspicious-day-query', '择吉日查询失败：');
  const activity = canonicalAlmanacActivity(textForm(read.activity) ?? '');
  if (activity === '') return request.addAssistantText('没有识别到要查询的事项，请再说具体一点。');
  const from = parseAiDate(read.start_date) ?? request.askedAt.date;
  const to = parseAiDate(read.end_date) ?? from.addDays(searchedDays);
  const [start, end] = to.isBefore(from) ? [to, from] : [from, to];
  const isOnlyWeekends = read.weekend_only === true;
  const days = scanAuspiciousDays(activity, start, end).filter(day => !isOnlyWeekends || day.weekday > 5);
  const text = formatAuspiciousDays({ activity, start, end, isOnlyWeekends }, days);
  rememberAnswer(request, text, '择吉日查询');
  request.addMarkdownMessage(text);
  request.addNavigationLink('去看看择吉日', { destination: 'auspicious_day', activity, date: start });
  postNextStepHints(request, request.intent.nextActions);
};

/** Lets the service read the details of a question. An answer that cannot be read means none. */
async function readQuestion(request: ActionRequest, skill: string, failure: string): Promise<JsonObject> {
  const read = await explainFailure(failure, request.ask(skill));
  return isJsonObject(read) ? read : {};
}
