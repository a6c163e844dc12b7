/*
 * Turns a model's answer of one JSON object a line into the text that the app expects, while the
 * answer still arrives. `linePrompt` joins a task, a form and a writer: the stream is split into
 * objects, real ids replace the short ones, the form checks the result, and the writer yields
 * strings. These steps are generators that pull from one another, so nothing runs before the
 * caller reads. A writer that yields nothing makes `PromptedModel.pieces` refuse, which is how an
 * answer without a usable object ends.
 */
import { draftFields } from '../../../src/ai/rules/items/draft_fields.ts';
import { readSentItems } from '../../../src/ai/rules/items/sent_items.ts';
import { sentObjects } from '../../../src/ai/rules/sent_data.ts';
import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { textForm } from '../../../src/base/text/stored_values.ts';
import { type Form, oneOf, optional, record, text, WrongForm } from './answer_forms.ts';
import { calendarLines, itemLines, weatherLines } from './brief_data.ts';
import { draftForm, draftOf } from './draft_form.ts';
import type { Asked, ReadData } from './json_prompt.ts';
import { objectsIn } from './streamed_objects.ts';
import type { StreamedPrompt } from './streamed_prompt.ts';

/**
 * A prompt whose answer has one object a line. Each goes to the app once it is complete and right, all others are left
 * out.
 */
function linePrompt<Value>(
  task: string,
  form: Form<Value>,
  write: (values: AsyncIterable<Value>, asked: Asked) => AsyncIterable<string>,
  data?: ReadData,
): StreamedPrompt {
  // Ids are restored before the form reads the object, so the writers compare real ids with those
  // in the body.
  async function* valuesIn(said: AsyncIterable<string>, { ids }: Asked): AsyncGenerator<Value> {
    for await (const object of objectsIn(said)) {
      try {
        yield form.read(ids.restored(object));
      } catch (error) {
        // A `WrongForm` costs one object. Anything else must pass, and an error of the stream
        // itself arises outside this `try`, so it ends the answer.
        if (!(error instanceof WrongForm)) throw error;
      }
    }
  }
  return {
    task: `${task}\n每行一个 JSON 对象，不要写别的。`,
    data,
    temperature: 0,
    mayBeCutShort: false,
    write: (said, asked) => write(valuesIn(said, asked), asked),
  };
}

/** Skills whose answer is for the app and comes piece by piece. */
export const linePrompts: Readonly<Record<string, StreamedPrompt>> = {
  'extract-schedule': linePrompt(
    `找出用户要记下的日程（kind 为 event，有日期）和待办（kind 为 todo，要做的事）。只用他说的内容，用他的话；名称或日子没说时，可以取自之前说过的话。3点这样没说上下午的，1 到 6 点算下午。要带的、要注意的放 notes；repeat 写成“每周三”这样的话；remind_minutes 是提前几分钟提醒；calendar 是 calendarCategories 里合适的编号。如
{"kind":"event","title":"开会","start":"2027-01-07T15:00","end":"2027-01-07T16:00","location":"3楼会议室","notes":"带上合同"}
{"kind":"todo","title":"交周报","start":"2027-01-08"}`,
    record({ kind: oneOf(['event', 'todo']), ...draftForm }),
    writeDrafts,
    ({ body, ids }) => ({ calendarCategories: calendarLines(body.calendarCategories, ids) }),
  ),

  'query-schedule': linePrompt(
    `从 calendarData 和 todoData 里选出能回答用户问题的条目，写出它们的编号；没有就写 {"id":"none"}。如
{"id":"#12"}`,
    record({ id: text }),
    writeIds,
    ({ body, ids }) => ({
      calendarData: itemLines(body.calendarData, ids),
      todoData: itemLines(body.todoData, ids),
    }),
  ),

  'plan-schedule': linePrompt(
    `按用户的要求安排 1 到 12 项日程，他要几项就几项，放在 calendarData 没有占用的时间里，白天为主，留出路上和吃饭的时间；有 weatherData 时，户外的事避开雨雪。calendar 是 calendarCategories 里合适的编号。如
{"title":"宽窄巷子","start":"2027-01-09T10:00","end":"2027-01-09T12:00","notes":"地铁4号线"}`,
    record(draftForm),
    writePlan,
    ({ body, ids }) => ({
      calendarData: itemLines(body.calendarData),
      calendarCategories: calendarLines(body.calendarCategories, ids),
      weatherData: weatherLines(body.weatherData),
    }),
  ),

  'generate-checklist': linePrompt(
    `把用户的事拆成 3 到 10 个具体步骤，按先后排列，每步几分钟内就能开始；他说“第二个”时，是之前列出的那一项。第一行是标题，如
{"title":"准备述职报告"}
{"step":"列出今年的三个主要成果"}`,
    record({ title: optional(text), step: optional(text) }),
    writeChecklist,
  ),
};

type DraftValue = Parameters<typeof draftOf>[0];

async function* writeDrafts(
  drafts: AsyncIterable<DraftValue & { readonly kind: string }>,
  { body }: Asked,
): AsyncGenerator<string> {
  const todos: JsonObject[] = [];
  // Doubles as a flag: it turns into a comma once an event has gone out.
  let before = '{"events":[';
  for await (const draft of drafts) {
    const fields = draftFields(draftOf(draft));
    if (draft.kind === 'todo' || !fields.start) todos.push(fields);
    else {
      yield before + JSON.stringify({ ...fields, ...categoryOf(draft, body) });
      before = ',';
    }
  }
  const isEmpty = before !== ',' && todos.length === 0;
  if (!isEmpty) yield `${before === ',' ? '' : before}],"todos":${JSON.stringify(todos)}}`;
}

/**
 * The model may name a category that the app did not send. Such an id is dropped and the event
 * stays.
 */
function categoryOf({ calendar }: DraftValue, { calendarCategories }: JsonObject): object {
  const isKnown = sentObjects(calendarCategories).some(({ id }) => id === calendar);
  return isKnown ? { suggestCategoryId: calendar } : {};
}

async function* writeIds(
  found: AsyncIterable<{ readonly id: string }>,
  { body }: Asked,
): AsyncGenerator<string> {
  const left = new Set(
    [body.calendarData, body.todoData].flatMap(list => readSentItems(list).map(({ id }) => id)),
  );
  for await (const { id } of found) {
    // `delete` is true just once for an id that was sent, so for items 1 and 2 the answers 2, 9, 2
    // give a single line. The bare line break for `none` tells "nothing fits" from an empty
    // answer, which would be refused.
    if (left.delete(id)) yield `${JSON.stringify({ id })}\n`;
    else if (id === 'none') yield '\n';
  }
}

/**
 * The task text names the same limit, so change both together.
 */
const mostPlanned = 12;

async function* writePlan(drafts: AsyncIterable<DraftValue>, { body }: Asked): AsyncGenerator<string> {
  let count = 0;
  for await (const draft of drafts) {
    const { start, end, ...fields } = draftFields(draftOf(draft));
    // The times are compared as text, which needs both in the same zero-padded form. Skipped
    // drafts do not count towards the limit.
    if (!start || !end || String(end) < String(start)) continue;
    yield `${JSON.stringify({ ...fields, start, end, ...categoryOf(draft, body) })}\n`;
    if (++count === mostPlanned) return;
  }
}

const mostSteps = 10;

/**
 * The opening goes out with the first step, so a title that comes later has no effect. Without a
 * title, what the user typed stands in.
 */
async function* writeChecklist(
  lines: AsyncIterable<{ readonly title: string | undefined; readonly step: string | undefined }>,
  { body }: Asked,
): AsyncGenerator<string> {
  let title = '';
  let count = 0;
  for await (const line of lines) {
    if (line.title) title = line.title;
    if (!line.step || count === mostSteps) continue;
    const start = `{"title":${JSON.stringify(title || textForm(body.inputText))},"checklist":[`;
    yield `${count === 0 ? start : ','}${JSON.stringify({ content: line.step })}`;
    count++;
  }
  // Closes the list just if a step opened it.
  if (count > 0) yield ']}';
}
