/*
 * Answers a skill by asking a language model, either as one checked value or as a stream of text.
 * Both ways look up the skill's prompt, read the time of the request, pick the data that the
 * prompt wants, and fit it into the context. `whole` asks a second time when an answer cannot be
 * read, while `pieces` passes text on at once and so cannot take it back. Each call has its own
 * `ShortIds` and `TimeLimit`; the ids handed out while the data is built are needed again to read
 * the answer.
 */
import type { Model } from '../../../src/ai/rules/answer_source.ts';
import type { SkillName } from '../../../src/ai/rules/skills.ts';
import { extractJsonBlock } from '../../../src/ai_client/extract_json_block.ts';
import type { JsonObject } from '../../../src/base/text/json_object.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';
import { systemClock } from '../../service_clock.ts';
import { badForm, ExplainedRefusal, Refusal } from '../../web/refusal.ts';
import { needsModel, noUsableAnswer } from '../refusals.ts';
import { ShortIds } from './brief_data.ts';
import { ChatCompletions, type ModelSettings } from './chat_completions.ts';
import type { Asked, ReadData } from './json_prompt.ts';
import { linePrompts } from './line_prompts.ts';
import { messagesFor } from './messages.ts';
import { jsonPrompts } from './prompts.ts';
import { textPrompts } from './text_prompts.ts';
import { withoutThoughts } from './thoughts.ts';
import { TimeLimit } from './time_limit.ts';

/** The app waits for a minute. */
const wholeAnswer = { inAll: 55_000 };
/** For finding out what the user wants. Whoever says anything waits for it, and the app understands much by itself. */
const firstAnswer = { inAll: 25_000 };
/**
 * The limit on silence starts anew with each piece that arrives.
 */
const pieceByPiece = { inAll: 300_000, silence: 120_000 };

/** Turns each skill into a prompt, and sees to it that what comes back is an answer. */
export class PromptedModel implements Model {
  private readonly chat: ChatCompletions;

  constructor(
    private readonly settings: ModelSettings,
    private readonly print: (line: string) => void = () => {},
  ) {
    this.chat = new ChatCompletions(settings);
  }

  async whole(skill: SkillName, body: JsonObject, gone: AbortSignal): Promise<unknown> {
    const prompt = jsonPrompts[skill];
    if (!prompt) throw needsModel();
    const asked = askedBy(body);
    const time = skill === 'intention' ? firstAnswer : wholeAnswer;
    // A second ask starts in the first half of the time alone, for `intention` within 12.5
    // seconds, so that it has a chance to finish.
    const end = systemClock.instant + time.inAll / 2;
    const limit = new TimeLimit(gone, time);
    const messages = [...messagesFor(prompt.task, bodyFor(prompt, asked), this.settings.context).messages];
    try {
      // Has no condition, as it ends by a return or a throw, in the second round at the latest.
      for (let isLast = false; ; isLast = true) {
        const { text, isCutShort } = await this.chat.ask(messages, prompt.schema, limit.signal);
        try {
          return prompt.read(asked.ids.restored(JSON.parse(jsonIn(text))), asked);
        } catch (error) {
          // An answer that was cut short is not asked for again, whatever time is left.
          if (isLast || isCutShort || systemClock.instant > end) throw noUsableAnswer();
          this.print(`${skill}: asked again`);
          const reason = error instanceof Error ? error.message : '';
          // The model sees its own answer and the reason it failed, and corrects that.
          messages.push(
            { role: 'assistant', content: text },
            { role: 'user', content: `不符合要求（${reason}）。只输出改正后的 JSON。` },
          );
        }
      }
    } catch (error) {
      throw this.refusalFor(skill, limit.reasonOf(error));
    } finally {
      limit.clear();
    }
  }

  /**
   * Being a generator, it throws for an unknown skill at the first read, not at the call.
   */
  async *pieces(skill: SkillName, body: JsonObject, gone: AbortSignal): AsyncGenerator<string> {
    const prompt = linePrompts[skill] ?? textPrompts[skill];
    if (!prompt) throw needsModel();
    const asked = askedBy(body);
    const limit = new TimeLimit(gone, pieceByPiece);
    const { messages, missing } = messagesFor(prompt.task, bodyFor(prompt, asked), this.settings.context);
    let isEmpty = true;
    let isCutShort = false;
    const said = this.chat.stream(messages, prompt.temperature, limit.signal);
    // Sits between the model and the writer to watch the stream. Pieces without text also renew
    // the limit, but are not passed on.
    async function* words() {
      for await (const piece of said) {
        limit.renew();
        isCutShort ||= piece.isCutShort;
        if (piece.text !== '') yield piece.text;
      }
      // Known just at the end, when earlier text may already be with the user.
      if (isCutShort && !prompt?.mayBeCutShort) throw noUsableAnswer();
    }
    try {
      for await (const text of prompt.write(withoutThoughts(words()), asked)) {
        isEmpty = false;
        yield text;
      }
    } catch (error) {
      throw this.refusalFor(skill, limit.reasonOf(error));
    } finally {
      limit.clear();
    }
    // Checked after the loop, since a writer may drop whatever the model said.
    if (isEmpty) throw noUsableAnswer();
    if (isCutShort) yield '\n\n回答过长，已截断。';
    // The user must not take the days that were left out for free ones.
    if (missing > 0 && skill in textPrompts)
      yield `\n\n资料太多，有 ${missing} 条没有算进去，可以分几段来问。`;
  }

  /**
   * What to answer when a request has failed, also when the model cannot be reached. The log says why, and nothing of
   * what was asked.
   */
  private refusalFor(skill: SkillName, error: unknown): Refusal {
    // Errors that are no refusal get the general answer, so their details do not reach the user.
    const refusal = error instanceof Refusal ? error : noUsableAnswer();
    if (refusal instanceof ExplainedRefusal) this.print(`${skill}: ${refusal.text}`);
    return refusal;
  }
}

function askedBy(body: JsonObject): Asked {
  // Keeps `2027-01-06 10:00:00` and cuts off the weekday that follows it.
  const now = DateTime.parse(String(body.localTime).slice(0, 19));
  if (!now) throw new Refusal(badForm);
  return { now, body, ids: new ShortIds() };
}

function bodyFor({ data }: { readonly data?: ReadData | undefined }, asked: Asked): JsonObject {
  const { localTime, inputText, currentInput, recentTurns } = asked.body;
  // An empty list must go, because `messagesFor` explains how to follow earlier turns as soon as
  // `recentTurns` is there.
  const isSaid = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));
  const said = Object.entries({ recentTurns, ...data?.(asked) }).filter(([, value]) => isSaid(value));
  return { localTime, inputText: inputText ?? currentInput, ...Object.fromEntries(said) };
}

/** The JSON in an answer, without what the model has thought or said around it. */
function jsonIn(text: string): string {
  const answer = extractJsonBlock(text.replace(/^\s*<think>[\s\S]*?<\/think>/, ''));
  // Reaches from the first opening bracket to the last closing one. Without brackets the text
  // stays as it is, and `JSON.parse` fails on plain words, which leads to the second ask.
  return /[[{][\s\S]*[\]}]/.exec(answer)?.[0] ?? answer;
}
