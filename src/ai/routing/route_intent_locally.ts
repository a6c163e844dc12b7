import type { IntentRecord } from '../conversation/action_request.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { almanacActivityIn } from '../rules/almanac_questions.ts';
import { readClockQuestion } from '../words/clock_question.ts';
import {
  asksToRestore,
  compactLength,
  isWholeQuestion,
  looksLikeNotice,
  mentionsClockTime,
  normalizeForMatching,
} from './text_tests.ts';

const longestRead = 80;

/** Finds the action of a text whose words leave no doubt. Null leaves it to the service. */
export function routeIntentLocally(text: string): IntentRecord | null {
  const plain = normalizeForMatching(text);
  if (asksToRestore(text)) return { action: 'update', needData: true, fields: {} };
  if (isContextDependent(text) || isLeftToService(plain, text)) return null;
  if (isCourseQuestion(plain)) {
    const isChange = /添加|创建|新增|修改|[改调换挪]到|改成|换[个间]|删除|调课|停课|恢复|取消/.test(plain);
    return { action: isChange ? 'manage_course' : 'query_course', needData: true, fields: {} };
  }
  const action = actionOf(plain);
  return action === null ? null : { action, needData: false, fields: {} };
}

function isLeftToService(plain: string, text: string): boolean {
  const isChange = /删除|修改|取消|标记|恢复/.test(plain) && !/课程|课表|调课|停课/.test(plain);
  const isSeveral =
    (/并且|同时|然后/.test(plain) && /添加|创建|记录|删除|修改|提醒/.test(plain)) ||
    /[,，。;；?？](?:另外|顺便|再(?!见))/.test(plain) ||
    plain.split(/[,，。;；?？]/).filter(isWholeQuestion).length > 1;
  return isChange || isSeveral || looksLikeNotice(text) || compactLength(text) > longestRead;
}

const coursePeriodPattern = /第\d+(?:[-到至]\d+)?节|第[一二三四五六七八九十]+节/;

function isCourseQuestion(plain: string): boolean {
  return (
    /课程|课表|调课|停课|什么课|哪些课|几节课/.test(plain) ||
    (coursePeriodPattern.test(plain) && plain.includes('课'))
  );
}

/** The text asks for something new: 明天提醒我带伞 is no question about the weather. */
const wish = /提醒我|帮我记|记一下|添加|创建|新建/;
const choiceOfDay = /哪天适合|哪天可以|找个日子|挑个日子/;
const namesDay = /[今明后]天|[今明]晚|(?:周|星期|礼拜)[一二三四五六日天末]|月底|\d[日号]/;

function actionOf(plain: string): string | null {
  if (/月经|例假|姨妈(?=.{0,3}[来走到])|[生经]理?期/.test(plain) && !/提醒|买/.test(plain))
    return 'query_cycle';
  if (readClockQuestion(plain)) return 'get_local_time';
  // 农历 may also be about another day than today: 妈妈生日是农历几号.
  if (/农历(?:几月|几号|多少号)|阴历(?:几月|几号|多少)/.test(plain) && !plain.includes('生日'))
    return 'solar_to_lunar';
  if (/农历转公历|阴历转阳历/.test(plain)) return 'lunar_to_solar';
  const question = wish.test(plain) ? null : questionOf(plain);
  return question ?? (isNote(plain) ? 'create_note' : null);
}

function questionOf(plain: string): string | null {
  if (/天气|气温|空气质量|穿什么|带伞|紫外线|雾霾/.test(plain) && !/如果|要是|的话/.test(plain)) {
    return 'query_weather';
  }
  const isAboutMakeup = /补班|调休/.test(plain) && /哪天|几号|有没有|什么时候|列表|需要|是否/.test(plain);
  const isAboutRest = /放假|休息日|假期安排/.test(plain) && /哪几天|哪天|几天|安排|什么时候|几号/.test(plain);
  if (isAboutMakeup || isAboutRest) return 'list_special_workdays';
  if (/拼假|请假攻略|连休|如何请假|怎么请假/.test(plain)) return 'plan_leave';
  // 哪天可以 alone is about free time: 哪天可以约牙医.
  const isOfAlmanac = almanacActivityIn(plain) !== undefined;
  if (/吉日/.test(plain) || (isOfAlmanac && choiceOfDay.test(plain))) return 'query_auspicious_day';
  const isAsked = /适合.+吗|适不适合/.test(plain) && isOfAlmanac;
  return isAsked || /黄历|宜忌/.test(plain) ? 'query_almanac' : null;
}

function isNote(plain: string): boolean {
  // With a day it is to be remembered then, so it belongs on the calendar: 下周五交房租，帮我记住.
  const isToKeep = /帮我记(?:一下|住|下)/.test(plain) && !namesDay.test(plain);
  return (
    (isToKeep || /[记存](?:便签|备忘)|记笔记(?=[:,])|记一条便签|保存便签/.test(plain)) &&
    !mentionsClockTime(plain) &&
    !/生日|纪念日/.test(plain)
  );
}
