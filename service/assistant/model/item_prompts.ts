/*
 * Holds a table of prompts, by skill name, that pick out, change or record the user's own items.
 * An entry gives `jsonPrompt` a task, the form of the answer and, where needed, a function that
 * checks or converts the answer and one that chooses the data to show. The data functions may
 * write short ids, while the checks compare with the ids in `body`, so short ids must be put back
 * before a check runs. An answer that has the right shape but contradicts the data fails with
 * `WrongForm`, whose text says what is wrong.
 */
import { readSentItem, readSentItems } from '../../../src/ai/rules/items/sent_items.ts';
import { sentList, sentObjects } from '../../../src/ai/rules/sent_data.ts';
import { readSaidDates, timeText } from '../../../src/ai/words/said_dates.ts';
import { decodeJsonObject, type JsonObject } from '../../../src/base/text/json_object.ts';
import { isSet, textForm } from '../../../src/base/text/stored_values.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../../src/base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../../src/events/model/event_reminder.ts';
import {
  anyFields,
  date,
  type Form,
  flag,
  integer,
  listOf,
  moment,
  oneOf,
  optional,
  record,
  text,
  WrongForm,
} from './answer_forms.ts';
import { briefObject, itemLines } from './brief_data.ts';
import { reminderBefore } from './draft_form.ts';
import { type Asked, type JsonPrompt, jsonPrompt } from './json_prompt.ts';

const mostMinutes = 365 * 24 * 60;
/**
 * The range stands in the schema and again in `read`, because a server may answer without having
 * applied the schema.
 */
const minutesBefore: Form<number> = {
  schema: { type: 'integer', minimum: 0, maximum: mostMinutes },
  read(value) {
    const minutes = integer.read(value);
    if (minutes < 0 || minutes > mostMinutes) throw new WrongForm(`应为 0 到 ${mostMinutes} 分钟`);
    return minutes;
  },
};
const number: Form<string> = {
  schema: { type: 'string' },
  read(value) {
    const written = textForm(value)?.trim() ?? '';
    // Accepts 5, 5.5, 120/80 and empty text, which stands for a record without a number. A sign or
    // a unit, as in -3 or 5公里, fails.
    if (!/^(?:\d+(?:\.\d+)?(?:\/\d+)?)?$/.test(written)) throw new WrongForm(`应为数字，不是 ${written}`);
    return written;
  },
};

/** The ids without doubles. Fails for one that the app has not sent. */
function checkIds(ids: readonly string[], known: readonly string[]): readonly string[] {
  // Looks at the ids before doubles are removed, and names the first unknown one in the error.
  const unknown = ids.find(id => !known.includes(id));
  if (unknown !== undefined) throw new WrongForm(`资料里没有 id ${unknown}`);
  return [...new Set(ids)];
}

function lettersOf(text: string): string {
  // Keeps letters and digits of any script, so B2-17 and b2 17 both become b217.
  return text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
}

/** The item that is to change, in words. Its description is left out: nobody needs it to add something. */
function originalItem({ body, ids }: Asked): JsonObject {
  const names = ['title', 'start', 'end', 'allDay', 'location', 'repeat', 'reminders'];
  // None of these names counts as an id for `briefObject`, so the item is shown without a number
  // to refer to.
  const item = briefObject(decodeJsonObject(body.originalEvent) ?? {}, names, ids);
  // Sixteen characters end at the minutes, as in 2027-01-07T18:00, the form that the answer is to
  // use as well.
  const times = ['start', 'end'].flatMap(name =>
    item[name] ? [[name, String(item[name]).slice(0, 16)]] : [],
  );
  // The shortened times are spread last to replace the full ones. The other items are listed
  // without ids, so they can be read but not chosen.
  return {
    originalEvent: { ...item, ...Object.fromEntries(times) },
    otherEvents: itemLines(body.otherEvents),
  };
}

/** Skills about the user's own items whose answer is for the app. */
export const itemPrompts: Readonly<Record<string, JsonPrompt>> = {
  'extract-todos': jsonPrompt(
    '从 content 里找出需要有人去做的事，每件一条，最多 20 条；title 简短，细节放 description，说了期限才给 date。没有就给空列表。只输出 JSON，如 {"todos":[{"title":"联系场地","date":"2027-01-08"}]}',
    record({ todos: listOf(record({ title: text, description: optional(text), date: optional(moment) })) }),
    undefined,
    ({ body: { content } }) => ({ content }),
  ),

  'select-events': jsonPrompt(
    '用户说的是 calendarData 里的哪些条目？每行开头是编号。只选他说到的，说法可以和名称不同；有几个都符合就都选，没有就给空列表。“第二个”按之前列出的顺序。只输出 JSON，如 {"ids":["#3"]}',
    record({ ids: listOf(text) }),
    ({ ids }, { body }) => ({
      ids: checkIds(
        ids,
        readSentItems(body.calendarData).map(({ id }) => id),
      ),
    }),
    ({ body, ids }) => ({ calendarData: itemLines(body.calendarData, ids) }),
  ),

  'update-params': jsonPrompt(
    `originalEvent 是用户要改的日程或待办，otherEvents 是他一起说到的。只给出 originalEvent 要改变的字段，没说到的不要给。
start、end 是新的起止时间，只改开始时给 start 就够了，只改日子时不写时刻；推迟或提前多久用 shift_minutes（提前为负），不用自己算。description 只写要加进备注的话；repeat 写成“每周三”这样的话；remind_minutes 是提前几分钟提醒。没说要改成什么就给 {}。只输出 JSON，如 {"start":"2027-01-07T18:00"}`,
    record({
      title: optional(text),
      start: optional(moment),
      end: optional(moment),
      shift_minutes: optional(integer),
      location: optional(text),
      description: optional(text),
      all_day: optional(flag),
      done: optional(flag),
      priority: optional(oneOf(['none', 'low', 'medium', 'high'])),
      repeat: optional(text),
      remind_minutes: optional(listOf(minutesBefore)),
    }),
    (answer, { body, now }) => {
      const { start, end, all_day: allDay, done, repeat, remind_minutes: minutes, ...others } = answer;
      // What remains in `words` goes to the app as it is: title, location, description and
      // priority.
      const { shift_minutes: shift, ...words } = others;
      const before = readSentItem(decodeJsonObject(body.originalEvent) ?? {});
      // A new start wins over a shift. Otherwise the shift is added to the old start: 18:00 with
      // -30 gives 17:30. An item without a start yields nothing to add to, so only the shift
      // itself is passed on.
      const from = start ? DateTime.parse(start) : shift ? before.start?.add(shift * microsPerMinute) : null;
      const until = end ? DateTime.parse(end) : null;
      if (from && until?.isBefore(from)) throw new WrongForm('end 早于 start');
      // Compares with the beginning of today, so an earlier hour of today is allowed. An item that
      // already lay in the past may stay there, since correcting it is no mistake.
      const isMovedBack = from?.isBefore(now.date) && !before.start?.isBefore(now.date);
      if (isMovedBack) throw new WrongForm('start 已经过去');
      // 每年一次 begins on the day of the item.
      const rule = repeat ? readSaidDates(repeat, (from ?? before.start ?? now).date).recurrence : null;
      // Undefined fields vanish when this is written as JSON, so they do not appear as changes. An
      // empty list of minutes is different: it gives an empty list of reminders. Whether the item
      // lasts all day is taken from the answer first and then from the old item, because that
      // decides between morning and midnight.
      return {
        event: {
          ...words,
          // A day alone leaves the time as it is.
          ...(from && { start: start?.includes('T') === false ? start : timeText(from) }),
          ...(!start && shift && { shift_minutes: shift }),
          ...(until && { end: timeText(until) }),
          allDay,
          is_completed: done,
          recurrence: rule?.toJson(),
          reminders: minutes?.map(each => reminderBefore(each, allDay ?? before.allDay).toJson()),
        },
      };
    },
    originalItem,
  ),

  'extract-reminder-params': jsonPrompt(
    '用户想给 originalEvent 设什么提醒？minutes_before 是提前的分钟数（一天是 1440，准时是 0）；说了具体时刻时用 at。不要提醒时两个都给空列表。只输出 JSON，如 {"minutes_before":[30],"at":[]}',
    record({ minutes_before: optional(listOf(minutesBefore)), at: optional(listOf(moment)) }),
    ({ minutes_before: minutes = [], at = [] }, { body }) => ({
      reminders: [
        ...minutes.map(each => reminderBefore(each, isSet(decodeJsonObject(body.originalEvent)?.allDay))),
        ...at.map(time => new EventReminder({ trigger: ReminderTrigger.at(DateTime.parse(time)) })),
      ].map(reminder => reminder.toJson()),
    }),
    originalItem,
  ),

  'extract-special-event': jsonPrompt(
    `用户要记下哪些生日（birthday）、纪念日（anniversary）或倒数日（countdown）？title 是谁或什么事，不含“生日”；date 是公历日期，没说年份时是下一次；说了年份才给 year；农历日子给 lunar_month、lunar_day。只输出 JSON，如
{"days":[{"type":"birthday","title":"妈妈","date":"2027-09-15","lunar_month":8,"lunar_day":15}]}`,
    record({
      days: listOf(
        record({
          type: oneOf(['birthday', 'anniversary', 'countdown']),
          title: text,
          // A wrong date is passed on: the app names it to the user, and stores the other days.
          date: text,
          year: optional(integer),
          lunar_month: optional(integer),
          lunar_day: optional(integer),
          is_leap_month: optional(flag),
        }),
      ),
    }),
    ({ days }) =>
      days.map(({ year, is_leap_month: isLeap = false, ...day }) => ({
        ...day,
        is_lunar: day.lunar_month !== undefined && day.lunar_day !== undefined,
        is_leap_month: isLeap,
        no_year: day.type !== 'countdown' && year === undefined,
        ...(year !== undefined && { origin_year: year }),
      })),
  ),

  'extract-note': jsonPrompt(
    '用户要记一条便签。content 是要记的原话，不改写、不补充；title 是不超过 20 字的标题；tag 从已有的 tags 里选，没有合适的就省略；说到日子才给 related_date。只输出 JSON，如 {"title":"车位","content":"车位号B2-17"}',
    record({ title: optional(text), content: text, tag: optional(text), related_date: optional(date) }),
    ({ tag, ...note }, { body }) => {
      // A note is stored at once, so it may hold nothing but the user's own words.
      const turns = sentObjects(body.recentTurns).map(({ content }) => content);
      // Earlier turns count too, so a note may take up something said before the current input.
      const said = lettersOf([body.inputText, ...turns].join(' '));
      // Lines are looked up one by one, so they may come from different turns or in another order.
      // Punctuation, spaces and case may differ, and a blank line passes because empty text is
      // found everywhere.
      if (!note.content.split('\n').every(line => said.includes(lettersOf(line))))
        throw new WrongForm('content 不是用户的原话');
      // An unknown tag is only dropped and does not fail the answer, so the note is still kept.
      const isKnown = sentObjects(body.noteData).some(each => each.tag === tag);
      return { ...note, ...(tag && isKnown && { tag }) };
    },
    ({ body }) => ({ tags: sentObjects(body.noteData).flatMap(({ tag }) => tag || []) }),
  ),

  'extract-record': jsonPrompt(
    `用户要记下哪些追踪数据？name 从 trackers 里选，没有合适的才用新名字，unit 照它原来的单位；value 是数字，只是打卡时为空；record_at 没说就省略。只输出 JSON，如
{"records":[{"name":"跑步","value":"5","unit":"公里","record_at":"2027-01-06T07:00"}]}`,
    record({
      records: listOf(
        record({
          name: text,
          value: number,
          unit: optional(text),
          type: optional(text),
          desc: optional(text),
          record_at: optional(moment),
        }),
      ),
    }),
    undefined,
    ({ body }) => {
      const earlier = sentObjects(body.recordData);
      // Takes the first earlier record of that name that has a unit. A tracker that never had one
      // gets undefined.
      const unitOf = (name: unknown) => earlier.find(record => record.name === name && record.unit)?.unit;
      const trackers = sentList(body.recordCategoryData).map(name => ({ name, unit: unitOf(name) }));
      return { trackers };
    },
  ),

  'local-data-operation': jsonPrompt(
    `items 是用户的便签（domain 为 note）或追踪记录（record）。mode 为 query 时：operation 为 query，ids 是能回答问题的条目，answer 是一句话的回答。mode 为 mutate 时：operation 为 update 或 delete，ids 是明确说到的条目；update 要为每个 id 给一个 patches 项。拿不准是哪一条时只给 clarification，问清楚。
便签可以改 title、tag、is_star、related_date，正文用 append_content（追加）、replace_text（局部替换）或 content（整体替换，有 truncated_fields 的不能用）；记录可以改 name、type、desc、unit、value、date（yyyy-MM-dd）、time（HH:mm）。只输出 JSON，如
{"operation":"update","ids":["3"],"patches":[{"id":"3","changes":{"replace_text":{"from":"面包","to":"馒头"}}}]}`,
    record({
      operation: optional(oneOf(['query', 'update', 'delete'])),
      ids: optional(listOf(text, 100)),
      answer: optional(text),
      patches: optional(listOf(record({ id: text, changes: anyFields }), 100)),
      clarification: optional(text),
    }),
    (answer, { body }) => {
      const { operation, ids = [], patches = [], clarification } = answer;
      // A question back to the user ends it here: ids and patches given along with it are neither
      // checked nor passed on.
      if (clarification) return { clarification };
      const items = sentObjects(body.items);
      const isQuery = operation === 'query';
      // The operation must fit the mode in both directions: a query in mutate mode fails, and so
      // does update or delete in query mode. A missing operation fails in either.
      if (!operation || isQuery !== (body.mode === 'query')) throw new WrongForm(`operation 不符合 mode`);
      // Called only for its failure. Ids in patches are checked as well, since they may differ
      // from those in `ids`.
      checkIds(
        [...ids, ...patches.map(({ id }) => id)],
        items.map(({ id }) => String(id)),
      );
      // Ids are turned into text here and above, because the answer holds text while an item may
      // carry a number.
      const cut = items
        .filter(item => sentList(item.truncated_fields).length > 0)
        .map(({ id }) => String(id));
      // The model saw only part of such a note, so replacing the whole content would lose the part
      // it never saw. The error names the two fields that work without the full text.
      if (patches.some(({ id, changes }) => 'content' in changes && cut.includes(id)))
        throw new WrongForm('正文不完整的便签不能整体替换，请用 replace_text 或 append_content');
      return answer;
    },
    ({ body: { domain, mode, items, omittedCount }, ids }) => ({
      ...{ domain, mode, items: sentObjects(items).map(item => briefObject(item, Object.keys(item), ids)) },
      ...(omittedCount ? { omittedCount } : {}),
    }),
  ),
};
