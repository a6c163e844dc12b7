import { askedAmount, askedDay } from '../../../calendar_core/typed_dates/units_of_time.ts';
import { anyOf, type RequestKind } from './request_kind.ts';

const outdoors = /洗车|晒|户外|跑步|爬山|野餐|露营|钓鱼|出去|出门|骑行|骑车|放风筝|散步|滑雪|打球|玩/;
const ownDays = /安排|日程|行程|我有|会议|什么事|干嘛|去|玩/;
const end = '[了呀啊?]*$';

/** Questions that the calendar answers without the user's own items. */
export const dayRequests: readonly RequestKind[] = [
  {
    action: 'count_workdays',
    says: /[几多]少?个?(?:工作日|上班日)|工作日.{0,4}(?:几|多少)|上(?:几|多少)天班/,
  },
  {
    action: 'plan_leave',
    says: [
      /拼假|怎么拼|连休|年假|请假|(?<!放.{1,3})天假|凑/,
      /怎么|如何|划算|攻略|几天|凑|能休|方案|最多|建议/,
    ],
  },
  {
    action: 'list_special_workdays',
    says: /[几多哪][个少些](?:法定)?(?:假期|节假日)(?!作业)|(?:假期|节假日)有(?:哪些|几[个天]|多[少长]天?)$/,
  },
  {
    action: 'list_special_workdays',
    says: /补班|调休|放假|休假|上.{0,2}班|[早中晚夜白]班|休息|放(?:几|多少)天|放不放/,
    not: /几点|寒假|暑假|下班|多久|提醒|哪里/,
    when: { isAsking: true },
  },

  {
    action: 'query_auspicious_day',
    says: anyOf(
      '(?:适合|宜|好|合适|吉利)[^,]{0,6}(?:日子|天)|[挑选找]个.{0,4}日子|吉日|黄道',
      '(?:哪|几|什么).{0,12}(?:适合|宜|合适|吉利|最好|好[?]?$)',
    ),
    when: { hasActivity: true },
  },
  { action: 'query_auspicious_day', says: /好日子|吉日|黄道/ },
  { action: 'query_almanac', says: /黄历|老皇历|宜忌|诸事|禁忌|忌[讳什啥]|(?<![便适不])宜(?![家宾昌春兴])/ },
  {
    action: 'query_almanac',
    says: /适合|合适|能|可以|[行好]吗|[行好]不[行好]|吉利/,
    not: anyOf(outdoors.source, '几点|什么时候'),
    when: { isAsking: true, hasActivity: true },
  },
  { action: 'query_weather', says: /(?:天气|气温|温度|[下有][雨雪])(?:预报)?$/, not: /[量测记]/ },
  {
    action: 'query_weather',
    says: anyOf(
      '天气|气温|温度|[下有]雨|[下有]雪(?!糕)|降温|升温|刮风|风大|台风|雾|空气|紫外线',
      '热不热|冷不冷|[冷热晴]吗|几度|多少度|带伞|穿(?:什么|啥|多少|.{1,4}吗)|加衣',
    ),
    when: { isAsking: true },
  },
  { action: 'query_weather', says: [outdoors, /适合|能|可以|适宜/], when: { isAsking: true } },

  {
    action: 'solar_to_lunar',
    says: /初几|[农阴]历[是的]?(?:几|多少|什么|哪|初几)|(?:换|转|对应|是)成?[农阴]历(?!.*[公阳]历)|的[农阴]历$/,
  },
  { action: 'lunar_to_solar', says: /[农阴旧]历.*[公阳新]历|是[公阳新]历/ },
  {
    action: 'lunar_to_solar',
    says: /[农阴旧]历|正月|腊月|冬月|月初[一二三四五六七八九十]|大年初/,
    when: { isAsking: true },
  },
  { action: 'query_holiday_date', says: /日期/, when: { hasFestival: true } },
  {
    action: 'query_holiday_date',
    not: anyOf(ownDays.source, '到(?:现在|今天)'),
    when: { hasFestival: true, isAsking: true },
  },
  {
    action: 'query_holiday_date',
    says: /节气|节日|节假日|[一-龥]节(?=是|在|还)/,
    not: ownDays,
    when: { isAsking: true },
  },
  {
    action: 'calculate_date',
    rest: anyOf(
      String.raw`^(?:从|是|的|那一?天|号|起|再|过|算|开始|往[前后]?|[前后倒]?推|数|加|,|\d+天|第)*` +
        `${askedDay}(?:来着)?${end}`,
    ),
  },
  {
    action: 'days_between',
    rest: anyOf(
      '^(?:距离?|离|到|至|从|和|与|跟|之间|,|还|有|一?共|总共|相[差距隔]|间?隔|差|过了?|已经|[的是了剩])*' +
        askedAmount +
        end,
    ),
    when: { hasDay: true },
  },
  { action: 'days_between', says: /相[差隔距].{0,2}(?:几|多少)天/, when: { hasDay: true } },
  {
    action: 'query_countdown',
    says: [/还有|还剩|还要|离|距/, new RegExp(askedAmount)],
  },
  // These are conversation: no item answers them.
  { action: 'chat', says: /闰[年月]|第几[周天]/, when: { isAsking: true } },
  // Nobody notes down a day alone, so it is a question.
  { action: 'query_holiday_date', rest: /^节?$/, when: { hasFestival: true } },
  { action: 'query', rest: /^$/, when: { hasDay: true } },
];
