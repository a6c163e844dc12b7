/*
 * Builds the prompts whose answer is streamed to the user as text. An entry of `tasks` holds the
 * instruction, a function that picks the data for the model from the request body and, for the
 * summary, one that draws a chart. `textPrompts` turns the entries into streamed prompts whose
 * `write` passes the model's words through `withCheckedBlocks` and then adds the chart. Figures
 * come from the rules, so that the model has nothing to calculate.
 */
import { answerByRules } from '../../../src/ai/rules/answer_by_rules.ts';
import { free } from '../../../src/ai/rules/intention/schedule_requests.ts';
import { readSentItems } from '../../../src/ai/rules/items/sent_items.ts';
import { busyItems, lengthText, minutesOf } from '../../../src/ai/rules/schedule/busy_times.ts';
import { sentList } from '../../../src/ai/rules/sent_data.ts';
import { groupBy } from '../../../src/calendar_ui/check/schedule_analysis.ts';
import { itemLines, weatherLines } from './brief_data.ts';
import { withCheckedBlocks } from './checked_blocks.ts';
import type { Asked, ReadData } from './json_prompt.ts';
import { notePrompt } from './note_prompt.ts';
import type { StreamedPrompt } from './streamed_prompt.ts';

const aboutTheApp =
  'Corvel日历是个人日历：日程、待办、提醒、便签、追踪（习惯和数据）、课表、生日和纪念日、天气、黄历、节假日和拼假、农历换算。';

interface TextTask {
  readonly task: string;
  readonly data?: ReadData;
  /** A chart that belongs below the words. */
  readonly chart?: (asked: Asked) => string;
}

/**
 * Lazy, so that it ends at the first closing fence, and without the g flag, so that `exec` keeps
 * no position between requests.
 */
const chartBlock = /```chart[\s\S]*?```/;

/** What the rules have worked out. A model only puts it into words. */
function workedOut({ body }: Asked): string {
  return String(answerByRules('summarize-schedule', body) ?? '');
}

/**
 * Applied after sorting, so that what is left out took the least time.
 */
const mostTitles = 12;

/** What the hours went into, the longest first. */
function hoursByTitle({ body }: Asked): readonly string[] {
  const items = groupBy(busyItems(readSentItems(body.calendarData)), ({ title }) => title);
  // Three lessons of 45 minutes with the same title become one entry with count 3 and 135 minutes.
  // Titles are cut to 30 characters only after grouping, so long ones that differ later on stay
  // apart.
  return [...items]
    .map(([title, each]) => ({ title, count: each.length, minutes: sumOf(each.map(minutesOf)) }))
    .sort((a, b) => b.minutes - a.minutes)
    .slice(0, mostTitles)
    .map(({ title, count, minutes }) => `${title.slice(0, 30)} ${count} 次 ${lengthText(minutes)}`);
}

function sumOf(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0);
}

const tasks: Readonly<Record<string, TextTask>> = {
  chat: {
    task: `你是日历应用里的助手 Corvi。${aboutTheApp}
直接回答用户，亲切、具体，不超过 300 字；闲聊、写信、总结文字也可以。你看不到用户的日程，也不能替他新建或修改东西，不要说已经做了；他想做时，告诉他可以直接对你说，如“明天下午3点开会，帮我记一下”。help 是应用帮助里的说明，问的是它就照它回答。`,
    data: ({ body: { userProfile, help } }) => ({ userProfile, help }),
  },

  'suggest-todo': {
    task: '根据 todoData（未完成的待办）、calendarData（今天的日程）和天气，建议用户按什么顺序做，最多 5 条，各用一句话说明理由：先看过期和到期的，再看优先级和空闲时间。不要编造待办。',
    data: ({ body }) => ({
      todoData: itemLines(body.todoData),
      calendarData: itemLines(body.calendarData),
      weatherData: weatherLines(body.weatherData),
    }),
  },

  'conflict-schedule': {
    task: `conflictGroups 是时间重叠的安排，一行一组；offers 是应用算好的改法，各有编号。先用一句话说清楚哪些安排撞了，再给每组选一个最省事的改法：用自己的话说，后面写 [apply_suggestion:编号]，用户点它就能改。只能选 offers 里的，不要编造时间。`,
    // The lines of a group are joined into one, as the task promises the model one line for each
    // group.
    data: ({ body }) => ({
      conflictGroups: sentList(body.conflictGroups).map(group => itemLines(group).join(' ')),
      offers: body.offers,
    }),
  },

  'summarize-schedule': {
    task: `result 是应用按用户的日程算好的答案，hours 是各件事用的时间。据此回答用户：先直接说结论，再说一两点值得注意的。时间和数字照 result 写，不要自己算，不要编造安排，不超过 200 字。`,
    // The chart is taken out of what the model sees, since `chart` puts the same block below the
    // words. Questions that match `free` get no hours.
    data: asked => ({
      result: workedOut(asked).replace(chartBlock, '').trim(),
      hours: free.test(String(asked.body.inputText)) ? [] : hoursByTitle(asked),
    }),
    // Runs the rules again on the same body; a result without a chart gives an empty text, and
    // `writeText` then adds nothing.
    chart: asked => chartBlock.exec(workedOut(asked))?.[0] ?? '',
  },

  'analyze-record': {
    data: ({ body: { action, recordName, statsPayload } }) => ({ action, recordName, statsPayload }),
    task: `statsPayload 是用户追踪项目 recordName 的统计，列表里最新的在前。按 action 写一段话，亲切、具体，不超过 200 字：
- summarize：记录有什么规律和变化
- habit_suggest：照他现在的频率，两三个容易坚持的办法
- next_predict：下一次最好在哪天，为什么；predictionHint 是按平均间隔推算的日子，过了就建议尽快
- trend_analyze：数值怎样变化，说明什么
- goal_advisor：一个两周内做得到的目标，怎么开始
只说给出的数字，不要编造，不要提字段名，不作医疗判断。`,
  },
};

async function* writeText(
  said: AsyncIterable<string>,
  asked: Asked,
  { chart }: TextTask,
): AsyncGenerator<string> {
  // The model may write no blocks for the app, which would take them for its own.
  yield* withCheckedBlocks(said, () => false);
  // Comes after the check on the model's blocks, which would otherwise apply to this one from the
  // rules, too. If the model's stream fails, this is not reached.
  const drawn = chart?.(asked);
  if (drawn) yield `\n\n${drawn}`;
}

/** Skills whose answer is a text for the user. */
export const textPrompts: Readonly<Record<string, StreamedPrompt>> = {
  ...Object.fromEntries(
    Object.entries(tasks).map(([skill, text]) => [
      skill,
      {
        ...{ task: text.task, data: text.data, temperature: 0.4, mayBeCutShort: true },
        // Holds on to the whole task, as a `StreamedPrompt` has no field for the chart.
        write: (said, asked) => writeText(said, asked, text),
      },
    ]),
  ),
  'process-text': notePrompt,
};
