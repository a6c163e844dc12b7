import { setTimeout as wait } from 'node:timers/promises';
import { answerByRules } from '../../src/ai/rules/answer_by_rules.ts';
import { skills } from '../../src/ai/rules/skills.ts';
import type { JsonObject } from '../../src/base/text/json_object.ts';
import type { Abilities } from '../assistant/abilities.ts';
import { answerInPieces } from '../assistant/answer_pieces.ts';
import { skillPath } from '../assistant/assistant_routes.ts';
import {
  type Recognition,
  speechAnswer,
  tableAnswer,
  wordsAnswer,
} from '../assistant/recognition/recognition_routes.ts';
import type { Call } from '../web/call.ts';
import type { Answer, ReceivedRequest } from '../web/web_server.ts';
import { type SkillSpoiler, skillSpoilers } from './spoiled_skills.ts';

interface SkillRequest {
  /** Name of the skill, or of what was to be recognised. */
  readonly skill: string;
  /** What the app has sent, without pictures and recordings. */
  readonly body: JsonObject;
  /** The port at which the request came in. */
  readonly port: number | undefined;
}

/**
 * An answer in place of the assistant's own. A text goes as it is, also where JSON is expected. Pieces go one by one,
 * as they are given.
 */
export type SkillAnswer = string | object | AsyncIterable<string>;
type AnswerOf = (body: JsonObject) => SkillAnswer | Promise<SkillAnswer>;

interface ScriptOptions {
  /** Answers only requests that come in at this port. */
  readonly port?: number;
  /** Milliseconds for each character of a text that is streamed. */
  readonly pace?: number;
}

interface SpoilOptions extends ScriptOptions {
  /** For `own_id` the id of an item that the user has, for `unknown_id` any other. */
  readonly id?: string;
}

interface ScriptedSkill {
  readonly skill: string;
  readonly answerOf: AnswerOf;
  readonly options: ScriptOptions;
}

/** What the assistant says in place of its own answers, and what it was asked. */
export class AssistantScript {
  /** Oldest first. */
  readonly requests: SkillRequest[] = [];
  private readonly answers = new Set<ScriptedSkill>();

  /**
   * Scripts the answer to a skill; the last one counts. A function gets what the app has sent, and may take its time.
   * The result ends it.
   *
   * `speech` is what a recording says, `table` the rows of a timetable in a picture, `general` the lines of any other.
   */
  answer(skill: string, answer: SkillAnswer | AnswerOf, options: ScriptOptions = {}): () => void {
    const answerOf = typeof answer === 'function' ? (answer as AnswerOf) : () => answer;
    const scripted = { skill, answerOf, options };
    this.answers.add(scripted);
    return () => this.answers.delete(scripted);
  }

  /** Answers what the rules say, as a bad model might say it. The result ends it. */
  spoil(skill: string, way: SkillSpoiler, { id = 'unknown', ...options }: SpoilOptions = {}): () => void {
    const spoilAnswer: (answer: string | object, id: string) => unknown = skillSpoilers[way];
    return this.answer(
      skill,
      body => spoilAnswer(answerByRules(skill, body) ?? {}, id) as SkillAnswer,
      options,
    );
  }

  /**
   * Puts the scripted answer in place of the given one. Whoever may not ask, or asks too often, is refused all the
   * same.
   */
  async play({ path, body, port }: ReceivedRequest, given: Answer): Promise<Answer> {
    if (!path.startsWith(skillPath)) return given;
    const skill = path.slice(skillPath.length);
    this.requests.push({ skill, body, port });
    const found = this.find(skill, port);
    if (!found || (given.status >= 400 && given.status < 500)) return given;
    const answer = await found.answerOf(body);
    const text = typeof answer === 'string' ? answer : JSON.stringify(answer);
    const isStreamed = 'isStreamed' in (skills[skill as keyof typeof skills] ?? {});
    if (!isStreamed) return { status: 200, text };
    const pieces = isPieces(answer) ? answer : piecesOf(text, found.options.pace);
    return { status: 200, text: '', open: await answerInPieces(pieces) };
  }

  /** The scripted text of a picture or recording. Null where nothing is scripted. */
  readonly recognize = async (name: Recognition, { fields, port }: Call): Promise<object | null> => {
    const body = Object.entries(fields.values).filter(([key]) => key !== 'speech' && key !== 'image');
    this.requests.push({ skill: name, body: Object.fromEntries(body), port });
    const found = this.find(name === 'general_basic' ? 'general' : name, port);
    return found ? recognitionForms[name](await found.answerOf(fields.values)) : null;
  };

  /** What apps are told that the service can do, since a script does it. */
  get abilities(): Partial<Abilities> {
    const has = (...names: readonly string[]) => [...this.answers].some(({ skill }) => names.includes(skill));
    return {
      ...(has(...Object.keys(skills)) && { ai_model: true }),
      ...(has('speech') && { ai_speech: true }),
      ...(has('table', 'general') && { ai_pictures: true }),
    };
  }

  private find(skill: string, port: number | undefined): ScriptedSkill | undefined {
    return [...this.answers].findLast(
      ({ skill: name, options }) => name === skill && [undefined, port].includes(options.port),
    );
  }
}

const recognitionForms: Readonly<Record<Recognition, (answer: SkillAnswer) => object>> = {
  speech: answer => (typeof answer === 'string' ? speechAnswer(answer) : answer),
  table: answer => tableOf(typeof answer === 'string' ? JSON.parse(answer) : answer),
  general: linesOf,
  general_basic: linesOf,
};

function tableOf(answer: object): object {
  if (!Array.isArray(answer)) return answer;
  const rows = answer as readonly (readonly string[])[];
  const cells = rows.flatMap((row, y) =>
    row.map((words, x) => ({ row_start: y, row_end: y + 1, col_start: x, col_end: x + 1, words })),
  );
  return tableAnswer(cells);
}

function linesOf(answer: SkillAnswer): object {
  if (typeof answer !== 'string') return answer;
  const lines = answer.split('\n').filter(line => line !== '');
  return wordsAnswer(
    lines.map((words, index) => {
      const [top, right] = [40 + 60 * index, 40 + 30 * words.length];
      return {
        words,
        corners: [
          [40, top],
          [right, top],
          [right, top + 30],
          [40, top + 30],
        ],
      };
    }),
  );
}

function isPieces(answer: SkillAnswer): answer is AsyncIterable<string> {
  return typeof answer === 'object' && Symbol.asyncIterator in answer;
}

async function* piecesOf(text: string, pace = 0): AsyncGenerator<string> {
  if (pace === 0) return yield text;
  for (const character of text) {
    yield character;
    await wait(pace, undefined, { ref: false });
  }
}
