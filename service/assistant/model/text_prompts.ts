import { sentList, sentObjects } from '../../../src/ai/rules/sent_data.ts';
import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { isJsonObject } from '../../../src/base/text/json_object.ts';
import { withCheckedBlocks } from './checked_blocks.ts';
import { notePrompt } from './note_prompt.ts';
import type { StreamedPrompt } from './streamed_prompt.ts';

const aboutTheApp =
  'Corvel日历是个人日历：日程、待办、提醒、便签、追踪（习惯和数据）、课表、生日和纪念日、天气、黄历、节假日和拼假、农历换算。';

const tasks: Readonly<Record<string, string>> = {
  chat: `你是日历应用里的助手 Corvi。${aboutTheApp}
直接回答用户的问题，亲切、具体，不超过 300 字。你不能替用户新建或修改东西；用户想做时，告诉他可以直接对你说，如“明天下午3点开会，帮我记一下”。`,

  'query-weather':
    '根据 weatherData 回答用户的天气问题：先一句话的结论，再说各天的天气和气温；问到穿衣、带伞、出行时给出建议。只用给出的数据，不超过 150 字。',

  'suggest-todo':
    '根据 todoData（未完成的待办）、calendarData（今天的日程）和天气，建议用户按什么顺序做，最多 5 条，各用一句话说明理由：先看过期和到期的，再看优先级和空闲时间。不要编造待办。',

  'query-special-events':
    '根据 specialEventsData（用户的生日、纪念日、倒数日）回答用户的问题，说出日期和还有几天。只用给出的数据；没有符合的就直说。',

  'conflict-schedule': `conflictGroups 是时间重叠的安排，一组一个列表；freeSlots 是各组附近的空闲时间。先用一句话说清楚哪些安排撞了，再给每组一个办法：把最容易挪的一项改到 freeSlots 里的时间。不要编造时间。
能直接执行的办法，在那句话后面写 [apply_suggestion:1]（编号依次加一），并在全文最后为它写一段
\`\`\`json
{"user_data":{"suggestion_id":"1","action":"update","suggestion":"把站会改到 1月7日 17:30","event_ids":["安排的 id"]}}
\`\`\``,

  'summarize-schedule': `calendarData 是用户的安排，weatherData 是天气预报。用户想回顾时，说出时间主要花在哪里、哪天最忙、有什么值得注意；问哪天有空时，列出各天有空的时段（只有带起止时刻的安排才占时间）。不要编造安排，不超过 300 字。
数据适合画图时最多加一张：
\`\`\`chart
{"type":"bar","title":"每天的安排","unit":"小时","series":[{"label":"周一","value":3.5}]}
\`\`\`
type 可以是 bar、line、pie，或 table（用 columns 和 rows 代替 series）。`,

  'analyze-record': `statsPayload 是用户追踪项目 recordName 的统计，列表里最新的在前。按 action 写一段话，亲切、具体，不超过 200 字：
- summarize：记录有什么规律和变化
- habit_suggest：照他现在的频率，两三个容易坚持的办法
- next_predict：下一次最好在哪天，为什么；predictionHint 是按平均间隔推算的日子，过了就建议尽快
- trend_analyze：数值怎样变化，说明什么
- goal_advisor：一个两周内做得到的目标，怎么开始
只说给出的数字，不要编造，不要提字段名，不作医疗判断。`,
};

/** Whether the app can do something with a block of JSON in the text. */
const blocks: Readonly<Record<string, (block: JsonObject, body: JsonObject) => boolean>> = {
  'conflict-schedule': ({ user_data: suggestion }, { conflictGroups }) => {
    const known = new Set(sentList(conflictGroups).flatMap(group => sentObjects(group).map(({ id }) => id)));
    const ids = isJsonObject(suggestion) ? sentList(suggestion.event_ids) : [];
    return ids.length > 0 && ids.every(id => known.has(id));
  },
  'summarize-schedule': ({ type, series, rows }) =>
    /^(?:bar|line|pie)$/.test(String(type)) ? sentObjects(series).length > 0 : sentList(rows).length > 0,
};

/** Skills whose answer is a text for the user. */
export const textPrompts: Readonly<Record<string, StreamedPrompt>> = {
  ...Object.fromEntries(
    Object.entries(tasks).map(([skill, task]) => [
      skill,
      {
        task,
        temperature: 0.4,
        mayBeCutShort: true,
        write: (said, { body }) => withCheckedBlocks(said, block => blocks[skill]?.(block, body) ?? true),
      },
    ]),
  ),
  'process-text': notePrompt,
};
