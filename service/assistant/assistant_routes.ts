import { AnswerSource, type Model } from '../../src/ai/rules/answer_source.ts';
import { type SkillName, skills } from '../../src/ai/rules/skills.ts';
import { Limit, tooMany } from '../accounts/limit.ts';
import { hashOf } from '../accounts/sessions.ts';
import { minute, type ServiceClock } from '../service_clock.ts';
import { type Call, open, type Route, type Routes } from '../web/call.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { Refusal } from '../web/refusal.ts';
import { CutOff } from '../web/web_server.ts';
import { answerInPieces } from './answer_pieces.ts';
import { notSignedIn, refusalAnswer, refusalOf, unknownSkill } from './refusals.ts';

interface AssistantNeeds {
  readonly clock: ServiceClock;
  readonly model: Model | null;
  /** The token of all who have no account. They share the limits of one user. */
  readonly demo: { readonly token: string; readonly isTrusted: boolean };
  readonly print: (line: string) => void;
  /** Whether an app has started the assistant for its only user. */
  readonly isForOne?: boolean;
}

export const skillPath = '/cvcal/ai/';
const mostAtOnce = 3;

export function assistantRoutes({ clock, model, demo, print, isForOne = false }: AssistantNeeds): Routes {
  const perMinute = new Limit(clock, 60, minute);
  const underWay = new Map<string, number>();

  function admit({ sessionId, token, signal }: Call): AnswerSource {
    // The call is over already, so nothing would count it back.
    if (signal.aborted) throw new CutOff();
    if (sessionId === null && hashOf(token) !== hashOf(demo.token)) throw notSignedIn();
    const key = sessionId ?? 'demo';
    const count = underWay.get(key) ?? 0;
    if (count >= mostAtOnce) throw new Refusal(tooMany, 429, 1);
    // The only user of an app may change eighty items at once.
    if (!isForOne) perMinute.count(key, tooMany, 429, 60);
    underWay.set(key, count + 1);
    signal.addEventListener('abort', () => underWay.set(key, (underWay.get(key) ?? 1) - 1));
    return new AnswerSource(async () => (sessionId === null && !demo.isTrusted ? null : model));
  }

  async function answer(skill: SkillName, call: Call) {
    const { signal, fields } = call;
    const answers = admit(call);
    const begun = clock.instant;
    const size = call.headers['content-length'];
    // The log never holds what was asked or said.
    signal.addEventListener('abort', () =>
      print(`${skill} ${answers.road} ${clock.instant - begun} ms, ${size} bytes`),
    );
    if ('isStreamed' in skills[skill]) {
      return answerInPieces(answers.pieces(skill, fields.values, signal));
    }
    const found = await answers.whole(skill, fields.values, signal).catch(error => {
      throw refusalOf(error);
    });
    return new PlainAnswer('application/json', JSON.stringify(found));
  }

  const names = Object.keys(skills) as SkillName[];
  return {
    ...Object.fromEntries(names.map(name => [`POST ${skillPath}${name}`, route(call => answer(name, call))])),
    [`POST ${skillPath}*`]: route(() => {
      throw unknownSkill();
    }),
  };
}

function route(handle: Route['handle']): Route {
  return { ...open(handle), refusalAnswer, mostBytes: 1_000_000 };
}
