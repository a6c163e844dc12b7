import { describeTodayForAi } from '../../ai_client/describe_today.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, dateText, dayText } from '../../calendar_core/days/date_texts.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import type { AnswerLink } from '../conversation/messages.ts';
import { normalizeForMatching } from '../routing/text_tests.ts';
import { readClockQuestion } from '../words/clock_question.ts';
import { festivalsIn } from '../words/festivals.ts';
import { asksToWork } from '../words/question_words.ts';
import { explainFailure } from './answer_steps.ts';
import { countWorkdaysLocal, dayCountsText } from './day_counts.ts';
import { shiftDaysText } from './shift_days.ts';
import { specialWorkdaysText } from './special_workdays.ts';
import {
  isFinished,
  parseAiDate,
  readLunarDay,
  readSolarDay,
  resolveToolDate,
  solarDateInfo,
} from './tool_dates.ts';

/** A kind of question whose dates the service reads. The answer is worked out here. */
interface DateTool {
  /** Key of the progress text. */
  readonly key: string;
  readonly skill: string;
  /** Words before the reason why there is no answer. */
  readonly failure?: string;
  readonly link?: { readonly label: string; readonly to: AnswerLink };
  /** Gives what the user is told. A `FormatError` says why there is nothing to tell, and then no link follows. */
  answer(read: unknown, request: ActionRequest): string;
}

const dateCalculator = { label: '去看看日期计算', to: { destination: 'date_calc' } } as const;

function dateHandler({ key, skill, failure = '', link = dateCalculator, answer }: DateTool): ActionHandler {
  return async request => {
    request.showProgress(key);
    const read = await explainFailure(failure, request.ask(skill, { inputText: request.question }));
    let text: string;
    try {
      text = answer(read, request);
    } catch (error) {
      if (!(error instanceof FormatError)) throw error;
      request.addAssistantText(failure + error.message);
      return;
    }
    request.addAssistantText(text);
    request.addNavigationLink(link.label, link.to);
  };
}

export const getLocalTime: ActionHandler = async request => {
  request.showProgress('getLocalTime');
  const { question, askedAt } = request;
  const clocks = readClockQuestion(normalizeForMatching(question)) ?? [];
  const lines = clocks.map(({ place, zone }) => `${place}现在是 ${clockElsewhere(zone, askedAt)}。`);
  request.addAssistantText(lines.join('\n') || `当前时间：\n${describeTodayForAi(askedAt)}`);
};

/** Tells the time in another zone, as in 1月5日 周二 18:00，比这里晚 16 小时. */
function clockElsewhere(zone: string, now: DateTime): string {
  const time = toTimeZone(now.toUtc(), zone);
  const hours = Math.round(time.since(now.asWall()) / 60_000_000) / 60;
  const distance = hours === 0 ? '和这里一样' : `比这里${hours > 0 ? '早' : '晚'} ${Math.abs(hours)} 小时`;
  return `${dayText(time)} ${clockText(time)}，${distance}`;
}

export const calculateDate = dateHandler({
  key: 'calculateDate',
  skill: 'calculate-date',
  failure: '日期推算失败：',
  answer(read) {
    const { target_date: target } = fieldsOf(read);
    const date = parseAiDate(target);
    if (!date) throw new FormatError('Exception: 未能推算出目标日期');
    const lunar = LunarDate.fromSolar(date)?.monthDayText ?? '';
    return `${target} ${weekdayLabel(date.weekday, '星期')}（农历${lunar}）`;
  },
});

export const daysBetween = dateHandler({
  key: 'daysBetween',
  skill: 'days-between',
  answer(read, { question }) {
    const { date1, date2 } = fieldsOf(read);
    const [first, second] = [fieldsOf(date1), fieldsOf(date2)];
    const [start, end] = [resolveToolDate(first), resolveToolDate(second)] as const;
    const [from, to] = [first.value ?? dateText(start), second.value ?? dateText(end)];
    const days = end.daysSince(start);
    const weeks =
      /星期|礼拜|周/.test(question) && days >= 7 ? `（${Math.floor(days / 7)} 周零 ${days % 7} 天）` : '';
    return `${from} 到 ${to} 相差 ${days} 天${weeks}。`;
  },
});

export const solarToLunar = dateHandler({
  key: 'solarToLunar',
  skill: 'solar-to-lunar',
  answer(read) {
    if (!isJsonObject(read)) throw new FormatError('无法解析公历日期');
    const lunar = fieldsOf((isFinished(read) ? read : solarDateInfo(readSolarDay(read))).lunar);
    const leap = lunar.is_leap_month === true ? '(闰月)' : '';
    return `${lunar.month_cn}月${leap}${lunar.day_cn} ${lunar.gan_zhi_year}${lunar.zodiac}年`;
  },
});

export const lunarToSolar = dateHandler({
  key: 'lunarToSolar',
  skill: 'lunar-to-solar',
  answer(read) {
    if (!isJsonObject(read)) throw new FormatError('无法解析农历日期');
    const { solar, week } = isFinished(read) ? read : solarDateInfo(readLunarDay(read));
    const { year, month, day } = fieldsOf(solar);
    return `${year}年${month}月${day}日 ${week ?? ''}`;
  },
});

export const listSpecialWorkdays = dateHandler({
  key: 'listSpecialWorkdays',
  skill: 'list-special-workdays',
  link: { label: '去看看节假日', to: { destination: 'holiday', tab: 2 } },
  answer(read, { services, question }) {
    const asksForDaysOff =
      /放.*假|[放休](?:几|多少)天|休息|假期安排/.test(question) ||
      (asksToWork.test(question) && festivalsIn(question).length > 0);
    return (
      shiftDaysText(services, read, question) ??
      specialWorkdaysText(services.get(statutoryDayTableKey), read, asksForDaysOff)
    );
  },
});

export const countWorkdays = dateHandler({
  key: 'countWorkdays',
  skill: 'count-workdays',
  answer(read, { services }) {
    const counts = isFinished(read) ? read : countWorkdaysLocal(services.get(statutoryDayTableKey), read);
    return dayCountsText(counts);
  },
});

function fieldsOf(value: unknown): JsonObject {
  return isJsonObject(value) ? value : {};
}
