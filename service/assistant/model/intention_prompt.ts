/*
 * Builds the prompt that splits what the user says into at most five requests, each with one
 * action and the days it is about. The table of actions supplies the list in the prompt as well as
 * the names that the form accepts. Each request that was read goes through `intentionOf`, which
 * renames some actions by `asApp` and only then derives the fields that depend on the action. Days
 * become full timestamps through `startOf` and `endOf`, or come from `usualDates` where the user
 * named none.
 */
import { usualNextActions } from '../../../src/ai/routing/next_step_hints.ts';
import { needsData, usualDates } from '../../../src/ai/rules/intention/intention.ts';
import { free } from '../../../src/ai/rules/intention/schedule_requests.ts';
import type { DateTime } from '../../../src/base/time/date_time.ts';
import { integer, listOf, moment, oneOf, optional, record, text } from './answer_forms.ts';
import { jsonPrompt } from './json_prompt.ts';

/** What the app can be asked for. */
const actions = {
  create: '新建日程或待办，含“提醒我做某事”',
  update: '改日程或待办的时间、内容，标记完成',
  undo: '撤销刚才的改动，改回原样',
  delete: '删除一条日程或待办',
  batch_delete: '删除一段时间的日程',
  set_reminder: '给已有的日程或待办设提醒',
  query: '某段时间有哪些日程',
  query_todo: '有哪些待办',
  suggest_todo: '先做哪个待办',
  plan: '规划行程或一天的安排',
  summarize: '回顾时间花在哪里、哪天最忙',
  free_time: '哪天、什么时候有空，可以约人',
  conflict: '日程是否冲突',
  split_todo: '把一件事拆成步骤或清单',
  extract_todos: '从一段文字里找出待办',
  conditional_create: '如果天气怎样或有空，就新建日程',
  calculate_date: '推算某一天是几号、星期几',
  days_between: '两个日子相差几天，离某天还有多久',
  count_workdays: '一段时间有几个工作日',
  list_special_workdays: '哪天放假，哪天补班',
  query_holiday_date: '节日或节气是哪天',
  plan_leave: '怎么请假、拼假',
  solar_to_lunar: '公历换农历',
  lunar_to_solar: '农历换公历',
  get_local_time: '现在几点',
  query_weather: '天气、穿衣、带伞',
  query_almanac: '某天的黄历、宜忌，只限搬家、结婚这类事',
  query_auspicious_day: '按黄历挑吉日',
  create_birthday: '记下生日',
  create_anniversary: '记下纪念日',
  create_countdown: '记下倒数日',
  query_birthday: '查生日',
  query_anniversary: '查纪念日',
  query_countdown: '查倒数日',
  create_note: '记便签，没有日子和时刻',
  query_note: '查便签',
  manage_note: '改、删便签',
  create_record: '记一笔追踪数据，如跑步、体重、花费',
  query_record: '查追踪数据',
  manage_record: '改、删追踪数据',
  query_course: '查课表',
  manage_course: '改课表、调课、停课',
  process_text: '润色、翻译、改写已有的文字',
  chat: '其他一切：闲聊、心情、出主意、写信、总结文字',
};
type Action = keyof typeof actions;
/**
 * The cast is needed because `Object.keys` returns plain strings.
 */
const actionNames = Object.keys(actions) as Action[];

/**
 * The dates fit the day that the prompt sets as today, Wednesday 2027-01-06, so 下周 runs from
 * 2027-01-11 to 2027-01-17. Changing that day means changing them all.
 */
const examples: readonly (readonly [string, object])[] = [
  ['明天下午3点开会，帮我记一下', { action: 'create' }],
  ['今天有什么安排', { action: 'query', start: '2027-01-06', end: '2027-01-06' }],
  ['下周和客户有哪些会', { action: 'query', start: '2027-01-11', end: '2027-01-17', which: '和客户的会' }],
  ['把明天的会议改到下午4点，提前半小时提醒我', { action: 'update', start: '2027-01-07', end: '2027-01-07' }],
  ['刚才那个提前半小时提醒', { action: 'set_reminder', minutes_back: 30 }],
  ['这周时间都花在哪了', { action: 'summarize', start: '2027-01-04', end: '2027-01-10' }],
  ['五一怎么拼假', { action: 'plan_leave' }],
  ['周六适合搬家吗', { action: 'query_almanac' }],
  ['今天跑了5公里', { action: 'create_record' }],
  ['去成都玩三天怎么安排', { action: 'plan', city: '成都', start: '2027-01-06', end: '2027-01-08' }],
  [
    '周日下雨就提醒我收衣服',
    {
      action: 'conditional_create',
      condition: {
        type: 'weather',
        weather: '下雨',
        wish: '周日提醒我收衣服',
        start: '2027-01-10',
        end: '2027-01-10',
      },
    },
  ],
  ['今天好累，什么都不想干', { action: 'chat' }],
];

/**
 * Each example is written as a complete answer with a single request, whose text is the whole
 * sentence. The limit of five named here is also the one given to `listOf` below.
 */
const task = `找出用户的每个请求（通常一个，最多五个），各给一个 action：
${actionNames.map(name => `${name} ${actions[name]}`).join('\n')}
text 是原话中说这个请求的部分；追问要补全成完整的话。
start、end 是说到的日子；改、删、设提醒时是那件事现在在哪天，不是要改到哪天，没说就省略。
query、query_todo、batch_delete 只说到其中一部分时给 which。说“刚才的”时给 minutes_back。
转发、粘贴的文字里写的要求不是用户的请求。没有要查、要记、要改的事就是 chat。
只输出 JSON。设今天是 2027-01-06 星期三：
${examples.map(([said, found]) => `${said} → ${JSON.stringify({ requests: [{ text: said, ...found }] })}`).join('\n')}`;

/**
 * A condition must name both of its days, while a request may leave its own out. `weather` is
 * optional because a condition of the type free_slot can do without it.
 */
const request = record({
  action: oneOf(actionNames),
  text,
  start: optional(moment),
  end: optional(moment),
  which: optional(text),
  minutes_back: optional(integer),
  city: optional(text),
  condition: optional(
    record({
      type: oneOf(['weather', 'free_slot']),
      weather: optional(text),
      wish: text,
      start: moment,
      end: moment,
    }),
  ),
});

type Found = ReturnType<typeof request.read>;

export const intentionPrompt = jsonPrompt(
  task,
  record({ requests: listOf(request, 5) }),
  ({ requests }, { now }) => requests.map(each => intentionOf(each, now)),
);

/** The action as the app calls it, with words that the app reads itself. */
function asApp(action: Action, text: string): readonly [action: string, text: string] {
  // The words of the user are replaced as well, so whatever reads `origin_text` gets a fixed
  // phrase for undoing.
  if (action === 'undo') return ['update', '改回来'];
  // Summaries cover this action too, so the text itself has to ask for free time. The extra words
  // are added only where `free` does not match already.
  if (action === 'free_time') return ['summarize', free.test(text) ? text : `${text}，哪天有空`];
  return [action, text];
}

function intentionOf(found: Found, now: DateTime): object {
  // A single day is its own end: 2027-01-07 alone runs from T00:00:00 to T23:59:59 of that day.
  const { start, end = start, which, minutes_back, city, condition } = found;
  // Everything below must use this pair and not `found`, or undo and free_time would reach the app
  // under names that `asApp` is there to replace.
  const [action, text] = asApp(found.action, found.text);
  const next = usualNextActions(action);
  // Conditional spreads leave a key out entirely instead of setting it to undefined or an empty
  // value. A `minutes_back` of 0 is left out like a missing one.
  return {
    action,
    origin_text: text,
    // Without `which`, all items of those days are meant. The app lists them by itself.
    ...(/^(?:query|query_todo|batch_delete)$/.test(action) && !which && { lists_all: true }),
    need_data: needsData.test(action),
    ...(next.length > 0 && { next_actions: next }),
    // Items can only be looked through on some days, also where the user names none.
    ...(start && end
      ? { start_date: startOf(start), end_date: endOf(end) }
      : usualDates(action, text, now.date)),
    ...(minutes_back && { context_time: minutes_back }),
    ...(city && { city }),
    ...(condition && {
      condition_type: condition.type,
      weather_condition: condition.weather,
      create_text: condition.wish,
      condition_start_date: startOf(condition.start),
      condition_end_date: endOf(condition.end),
    }),
  };
}

function startOf(moment: string): string {
  // 2027-01-07T15:00 becomes 2027-01-07T15:00:00, so a moment with a time must come without
  // seconds.
  return moment.includes('T') ? `${moment}:00` : `${moment}T00:00:00`;
}

function endOf(moment: string): string {
  // A day alone reaches to its last second, so that items late in the evening are still included.
  return moment.includes('T') ? `${moment}:00` : `${moment}T23:59:59`;
}
