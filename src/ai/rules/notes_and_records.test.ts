import { expect, test } from 'vitest';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { buildAnalysisStatsPayload } from '../../trackers/ai/analysis_stats_payload.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { answerByRules } from './answer_by_rules.ts';
import { ask } from './fixtures/ask_rules.ts';

test('a note is what was said, without the asking', () => {
  const table = {
    帮我记一下车位号B2: { title: '车位号B2', content: '车位号B2' },
    'wifi密码888999，记一下': { title: 'wifi密码888999', content: 'wifi密码888999' },
    '写个便签，读书会推荐《置身事内》 #阅读': {
      title: '读书会推荐《置身事内》',
      content: '读书会推荐《置身事内》',
      tag: '阅读',
    },
    记一下明天穿校服: { title: '明天穿校服', content: '明天穿校服', related_date: '2027-01-07' },
    记一下: undefined,
  };
  const read = Object.keys(table).map(text => [text, ask('extract-note', text)]);
  expect(Object.fromEntries(read)).toEqual(table);
});

test('records find their tracker by its name, or by what was done', () => {
  const recordCategoryData = ['跑步', '体重', '咖啡', '支出记录', '健身打卡', '血压'];
  const table = {
    '今天跑了5公里，记一下': ['跑步 5 公里 01-06T10:00'],
    '昨天打车45，买菜56块3': ['支出记录 45 元 01-05T12:00', '支出记录 56.3 元 01-05T12:00'],
    早上喝了一杯咖啡: ['咖啡 1 杯 01-06T08:00'],
    昨晚睡了7个半小时: ['睡眠 7.5 小时 01-05T20:00'],
    '血压120/80': ['血压 120/80  01-06T10:00'],
    '血压130 85': ['血压 130/85  01-06T10:00'],
    '走了1.2万步，打车36块5': ['步数 12000 步 01-06T10:00', '支出记录 36.5 元 01-06T10:00'],
    今天健身打卡: ['健身打卡   01-06T10:00'],
    今天心情不错: undefined,
  };
  const read = Object.keys(table).map(text => {
    const answer = ask('extract-record', text, { recordCategoryData, recordData: [] }) as
      | { readonly records: readonly JsonObject[] }
      | undefined;
    const lines = answer?.records.map(
      ({ name, value, unit, record_at: time }) => `${name} ${value} ${unit} ${String(time).slice(5, 16)}`,
    );
    return [text, lines];
  });
  expect(Object.fromEntries(read)).toEqual(table);
});

const notes = [
  { id: '1', title: '购物清单', plain_text: '面包、牛奶、鸡蛋' },
  { id: '2', title: '车位', plain_text: 'B2-17' },
  { id: '3', title: '旅行清单', plain_text: '护照\n充电器' },
];
const record = (id: string, name: string, value: string, unit: string, date: string) => ({
  ...{ id, name, value, unit, date },
});
const records = [
  record('1', '跑步', '5', '公里', '2027-01-03'),
  record('2', '跑步', '3', '公里', '2027-01-05'),
  record('3', '体重', '62.4', '公斤', '2027-01-05'),
  record('4', '体重', '63', '公斤', '2027-01-01'),
];
const update = (id: string, changes: object) => ({
  operation: 'update',
  ids: [id],
  patches: [{ id, changes }],
});

test.each<[string, string, string, object]>([
  ['note', 'query', '我的车停哪了', { operation: 'query', ids: ['2'] }],
  ['note', 'query', '旅行要带什么', { operation: 'query', ids: ['3'] }],
  ['note', 'mutate', '购物清单里的面包改成馒头', update('1', { replace_text: { from: '面包', to: '馒头' } })],
  ['note', 'mutate', '把购物清单里的牛奶删掉', update('1', { replace_text: { from: '牛奶、', to: '' } })],
  ['note', 'mutate', '把旅行清单里的充电器删掉', update('3', { replace_text: { from: '\n充电器', to: '' } })],
  ['note', 'mutate', '购物清单里加上苹果', update('1', { append_content: '苹果' })],
  ['note', 'mutate', '删掉车位的便签', { operation: 'delete', ids: ['2'] }],
  ['note', 'mutate', '把第二条删掉', { operation: 'delete', ids: ['2'] }],
  [
    'note',
    'mutate',
    '删掉清单便签',
    { clarification: expect.stringContaining('「购物清单」、「旅行清单」'), ids: ['1', '3'] },
  ],
  ['note', 'mutate', '把购物清单里的酱油删掉', { clarification: expect.stringContaining('没有「酱油」') }],
  [
    'record',
    'query',
    '多久没跑步了',
    { operation: 'query', ids: ['2'], answer: '上一次是 1月5日 周二，1 天前。' },
  ],
  [
    'record',
    'query',
    '这个月跑了多少公里',
    { operation: 'query', ids: ['2', '1'], answer: '跑步共 8 公里，2 次。' },
  ],
  [
    'record',
    'query',
    '最近体重怎么样',
    { operation: 'query', ids: ['3', '4'], answer: '体重从 63 到 62.4 公斤。' },
  ],
  ['record', 'mutate', '把昨天的体重改成62公斤', update('3', { value: '62', unit: '公斤' })],
  ['record', 'mutate', '最后一条改成61公斤', update('4', { value: '61', unit: '公斤' })],
  [
    'record',
    'mutate',
    '删掉跑步记录',
    { clarification: expect.stringContaining('有 2 条记录符合'), ids: ['2', '1'] },
  ],
])('%s, %s: %s', (domain, mode, text, expected) => {
  const items = domain === 'note' ? notes : records;
  expect(ask('local-data-operation', text, { domain, mode, items })).toEqual(expected);
});

test.each(['旅行清单那条', '第三条'])('%s is deleted, as was asked before', answer => {
  const data = { domain: 'note', mode: 'mutate', items: notes };
  expect(ask('local-data-operation', answer, data, ['删掉清单便签'])).toEqual({
    operation: 'delete',
    ids: ['3'],
  });
});

test('a birthday, an anniversary and a countdown', () => {
  const table = {
    '添加妈妈的生日：每年农历八月十五': 'birthday 妈妈 2027-09-15 8/15',
    小明1990年5月3号生日: 'birthday 小明 1990-05-03 1990',
    奶奶1945年农历九月初九生日: 'birthday 奶奶 1945-10-14 1945 9/9',
    '爸爸生日3月5日，妈妈生日农历八月十五': 'birthday 爸爸 2027-03-05|birthday 妈妈 2027-09-15 8/15',
    '我们2020年10月1号结婚的，加个纪念日': 'anniversary 结婚 2020-10-01 2020',
    把爸爸3月5日的生日改成3月8日: 'birthday 把爸爸3月5日改成3月8日 2027-03-08',
    高考倒计时6月7日: 'countdown 高考 2027-06-07',
    小明2月30日生日: '',
    妈妈生日好像是3月5日: '',
    小李说他生日是3月5日: '',
    妈妈生日不是3月5日: '',
    '老公生日3月5日，那天要加班': '',
    妈妈今年生日是3月5日: 'birthday 妈妈 2027-03-05',
    妈妈生日: '',
  };
  const read = Object.keys(table).map(text => {
    const days = (ask('extract-special-event', text) ?? []) as readonly JsonObject[];
    const lines = days.map(day => {
      const lunar = day.is_lunar && `${day.lunar_month}/${day.lunar_day}`;
      return [day.type, day.title, day.date, day.origin_year, lunar].filter(Boolean).join(' ');
    });
    return [text, lines.join('|')];
  });
  expect(Object.fromEntries(read)).toEqual(table);
});

test('tasks of a list or of minutes', () => {
  const table = {
    '1. 张三周五前提交方案\n2. 李四联系场地\n3. 会议结论：延期一周': ['张三周五前提交方案', '李四联系场地'],
    '今天讨论了新版首页。小周负责引导文案。大家辛苦了！': ['小周负责引导文案'],
    '<ul><li>买牛奶</li><li>交电费</li></ul>': ['买牛奶', '交电费'],
    '<p>周会纪要</p><p>待跟进</p><ol><li>阿林：整理反馈</li></ol>': ['阿林：整理反馈'],
    '牛奶\n换洗衣服\n明天去银行': ['牛奶', '换洗衣服', '明天去银行'],
    今天天气不错: [],
  };
  const read = Object.keys(table).map(content => {
    const { todos } = ask('extract-todos', content) as { todos: { title: string }[] };
    return [content, todos.map(({ title }) => title)];
  });
  expect(Object.fromEntries(read)).toEqual(table);
});

const lesson = (name: string, date: string, start_period: number) => ({
  ...{ occurrence_key: `${name} ${date} ${start_period}`, name, date, start_period },
});
const occurrences = [
  lesson('语文', '2027-01-07', 1),
  lesson('语文自习', '2027-01-07', 9),
  lesson('数学', '2027-01-07', 4),
  lesson('数学', '2027-01-07', 5),
];

test.each([
  ['今天有哪些课', 'list_course_occurrences 2027-01-06 2027-01-06'],
  ['体育课在哪上', 'list_course_occurrences 体育与健康 2027-01-06 2027-01-12'],
  ['明天的语文停课', 'adjust_course_occurrence 语文 2027-01-07 1 occurrence cancel'],
  [
    '明天第4节数学调到周五第3节',
    'adjust_course_occurrence 数学 2027-01-07 5 occurrence reschedule 2027-01-08 4',
  ],
  ['明天的语文课换到图书馆', 'adjust_course_occurrence 语文 2027-01-07 1 occurrence override 图书馆'],
  ['明天的数学停课', '有 2 节数学：2027-01-07 第3节、2027-01-07 第4节。请说明是哪一节。'],
  ['把语文课程删掉', 'delete_course 语文'],
  ['语文老师换成李老师', 'update_course 语文 李老师'],
  ['恢复明天的语文课', 'list_course_exceptions 语文'],
  ['明天停课', '请说明是哪门课，例如“明天的语文停课”。'],
])('%s', (text, expected) => {
  const courses = ['语文', '语文自习', '数学', '体育与健康'].map(name => ({ name, uuid: name }));
  const periods = ['第1节', '第2节', '大课间', '第3节', '第4节'].map((name, at) => ({ name, index: at + 1 }));
  const term = { timetables: [{ uuid: 'term', periods }], selected_timetable_uuid: 'term' };
  const answer = (data: object) =>
    ask('parse-course-operation', text, { courseData: { courses, ...term, ...data } }) as {
      readonly operation: string;
      readonly params: object;
      readonly clarification?: string;
    };
  const first = answer({});
  const isQuery = first.operation !== '' && !/停|调|换/.test(text);
  // The app looks the lessons up, and asks again with them.
  const { operation, params, clarification } =
    isQuery || first.clarification ? first : answer({ resolved_query: { result: { occurrences } } });
  expect(clarification ?? [operation, ...Object.values(params)].join(' ')).toBe(expected);
});

test('a tracker is explained by its numbers; advice takes a model', () => {
  const today = DateTime.wall(2027, 1, 6);
  const explain = (recordName: string, action: string, values: readonly string[], daysAgo = 1) => {
    const [newest, ...older] = values.map((value, index) => {
      const time = today.addDays(-daysAgo - 3 * index);
      return new TrackerRecord({ value, unit: value && '公里', ...recordTimeOf(time) });
    });
    if (!newest) return;
    const statsPayload = buildAnalysisStatsPayload([newest, ...older], 'nextPredict', today);
    return answerByRules('analyze-record', {
      localTime: '2027-01-06 10:00:00',
      action,
      recordName,
      statsPayload,
    });
  };
  const runs = ['8', '9', '7', '5', '4', '6'];
  const table: readonly [answer: unknown, lines: readonly string[]][] = [
    [
      explain('跑步', 'summarize', runs),
      [
        '「跑步」从12月21日起共记录 **6 次**，平均 2.5 天一次。',
        '',
        '- 近 7 天 2 次，再往前 7 天 3 次',
        '- 本月 2 次，上月 4 次',
        '- 合计 39 公里，其中本月 17，上月 22',
        '- 数值（公里）：平均 6.5，最高 9（1月2日），最低 4（12月24日），最近一次 8',
      ],
    ],
    [
      explain('跑步', 'trend_analyze', runs),
      [
        '**数值（公里）**在上升：最近 6 次里，前一半平均 5，后一半平均 8。',
        '',
        '- 平均 6.5，最高 9（1月2日），最低 4（12月24日），最近一次 8',
        '- 每月合计：12月 22、1月 17',
      ],
    ],
    [
      explain('体重', 'trend_analyze', ['60', '60']),
      ['**数值（公里）**近期记录不多，看不出明显的趋势。', '', '- 每次都是 60'],
    ],
    [
      explain('健身', 'next_predict', ['', '', ''], 9),
      [
        '按平均间隔，下一次「健身」在 **12月30日 周三**，已经过了 7 天，可以尽快安排。',
        '',
        '- 上一次是 12月28日 周一，平均 2 天一次',
      ],
    ],
    [
      explain('健身', 'next_predict', ['']),
      ['「健身」只有一天的记录，还看不出间隔。再记录几次，就能预测下一次了。'],
    ],
    [explain('跑步', 'habit_suggest', runs), []],
  ];
  for (const [answer, lines] of table) expect.soft(answer ?? '').toBe(lines.join('\n'));
});
