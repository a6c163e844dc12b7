import { expect, test } from 'vitest';
import { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { DayForecast } from '../../weather/service/city_weather.ts';
import type { MessageContent } from '../conversation/messages.ts';
import { isBlockedTopic } from './blocked_topics.ts';
import { rewriteHolidayFollowUp } from './holiday_follow_up.ts';
import { findHolidayByName } from './holiday_names.ts';
import { extractQuotedText, isOcrTextWithDates, todoDraftFromInput } from './input_tests.ts';
import { postNextStepHints } from './next_step_hints.ts';
import { routeIntentLocally } from './route_intent_locally.ts';
import { changeTargetDomain } from './target_domain.ts';
import { weatherMatchesCondition } from './weather_condition.ts';

/** Compares what is found in each text. */
function expectEach<Found>(table: Readonly<Record<string, Found>>, find: (text: string) => Found): void {
  expect(Object.fromEntries(Object.keys(table).map(text => [text, find(text)]))).toEqual(table);
}

test('what needs no service to be understood', () => {
  expectEach(
    {
      明天天气怎么样: 'query_weather',
      如果明天下雨就提醒我带伞: null,
      周日不下雨的话去钓鱼: null,
      明天下午3点提醒我带伞: null,
      '添加日程：明天买温度计': null,
      帮我记住下雨天别晒被子: 'create_note',
      '帮我记一下车位号B2-17': 'create_note',
      帮我记一下明天8点开会: null,
      删除明天的会议: null,
      取消周三的高数调课: 'manage_course',
      把课表里的数学换个教室: 'manage_course',
      周三第3到4节是什么课程: 'query_course',
      帮我添加会议然后提醒我: null,
      那国庆怎么请假呢: null,
      国庆怎么请假: 'plan_leave',
      下周哪天适合搬家: 'query_auspicious_day',
      '今天 黄历': 'query_almanac',
      国庆哪几天放假: 'list_special_workdays',
      今天是农历几月几号: 'solar_to_lunar',
      '今天是农历几号？春节还有多久？': null,
      '春节怎么拼假，最多能休几天': 'plan_leave',
      '尊敬的家长，您好，周五下雨请带伞，家长会地点不变': null,
      [`明天天气怎么样${'啊'.repeat(80)}`]: null,
    },
    text => routeIntentLocally(text)?.action ?? null,
  );
});

test('another holiday takes the place of the last one', () => {
  const answers = (asked: string) => [
    { role: 'user' as const, content: asked },
    { role: 'assistant' as const, content: '劳动节的攻略' },
  ];
  const leave = '今年五一怎么请假最划算，最多请3天';
  const table: [earlier: string, text: string, meant: string][] = [
    [leave, '那国庆呢？', '今年国庆节的请假攻略，最多请3天'],
    [leave, '不是，我问的是中秋节', '今年中秋节的请假攻略，最多请3天'],
    ['明年春节是哪天', '元旦呢', '明年元旦的日期'],
    ['春节前后哪天需要补班', '那国庆呢', '那国庆呢'],
    ['讲个笑话', '那国庆呢', '那国庆呢'],
    [leave, '国庆节放几天假', '国庆节放几天假'],
  ];
  for (const [earlier, text, meant] of table) {
    expect(rewriteHolidayFollowUp(text, answers(earlier))).toBe(meant);
  }
  expect(rewriteHolidayFollowUp('那国庆呢', [])).toBe('那国庆呢');
});

test('a blocked word counts, one that only stands there by chance does not', () => {
  expectEach(
    {
      赌博游戏: true,
      'CA SINO': true,
      班委选举: true,
      以下注意事项: false,
      线下注册: false,
      A片区: false,
      展示威力: false,
    },
    isBlockedTopic,
  );
});

test('a change finds what it is about', () => {
  const shownNotes = { entity_type: 'query_result', payload: { target_entity_type: 'note' } };
  const table: [action: string, text: string, domain: string | null][] = [
    ['create_note', '帮我记个便签：明天交报告', null],
    ['chat', '把读书笔记删掉', 'note'],
    ['chat', '删除上周的跑步记录', 'record'],
    ['delete', '把课程笔记删掉', 'note'],
    ['delete', '删除明天的会议', 'calendar'],
    ['manage_course', '取消周三的高数课程', 'course'],
    ['query', '取消周三的高数课程', null],
    ['delete', '把它删掉', 'note'],
    ['delete', '删掉明天的牙医', null],
  ];
  for (const [action, text, domain] of table) {
    expect([text, changeTargetDomain(action, text, [shownNotes])]).toEqual([text, domain]);
  }
  expect(changeTargetDomain('delete', '把它删掉', [])).toBe(null);
});

test('a holiday is found by what people call it', () => {
  const holidays = ['国庆节', '春节', '劳动节', '世界地球日', '世界读书日'].map(
    name => new HolidayItem({ name, shortName: name === '劳动节' ? '五一' : '' }),
  );
  expectEach(
    {
      国庆: '国庆节',
      十一: '国庆节',
      劳动节: '劳动节',
      春节假期: '春节',
      读书日: '世界读书日',
      世界: undefined,
      节: undefined,
    },
    name => findHolidayByName(name, holidays)?.name,
  );
});

test('what may be a todo, a photographed plan, a quoted text', () => {
  expectEach(
    {
      修复登录页的崩溃: '修复登录页的崩溃',
      '买牛奶，鸡蛋；': '买牛奶，鸡蛋',
      '修复登录页的崩溃？': undefined,
      明天修复登录页: undefined,
      买牛奶: undefined,
      '好的，': undefined,
    },
    text => todoDraftFromInput(text)?.title,
  );
  expectEach(
    {
      '图片识别的文字内容如下：\n1月8日家长会': true,
      '图片识别的文字内容如下：\n菜单': false,
      '1月8日家长会': false,
    },
    isOcrTextWithDates,
  );
  expectEach(
    {
      '帮我整理：明天下午开会': '明天下午开会',
      '提取待办\n1. 买菜\n2. 联系李四：确认时间': '1. 买菜\n2. 联系李四：确认时间',
      '整理“周报要点”': '周报要点',
      '10:30开会': null,
    },
    extractQuotedText,
  );
});

test.each([
  ['不下雨', '中雨转晴', false],
  ['不下雨', '多云', true],
  ['下雨', '小雨', true],
  ['晴天', '晴转多云', true],
  ['适合户外的天气', '雾', false],
  ['多云的天气', '多云', true],
])('%s on a day with %s: %s', (wish, wea, isMet) => {
  expect(weatherMatchesCondition(new DayForecast({ wea }), wish)).toBe(isMet);
});

test('only known steps are suggested', () => {
  const rows: MessageContent[] = [];
  const request = { addCard: (content: MessageContent) => void rows.push(content) };
  postNextStepHints(request, ['delete', 'constructor']);
  postNextStepHints(request, ['query_weather', 'delete', 'split_todo']);
  expect(rows).toEqual([
    {
      kind: 'text',
      text: '下一步你可以继续说：\n1. 继续查未来几天或别的城市天气（如“顺便查下上海周末天气”）\n2. 把这件事整理成可执行清单',
      isHint: true,
    },
  ]);
});
