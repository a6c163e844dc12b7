/*
 * Picks who answers a skill. Both methods try the rules first, and what these find is final if
 * there is no model or the rules are exact for that skill. Otherwise the model is asked, and the
 * answer of the rules is held back in case it fails. `road` changes along the way, so it is
 * settled only once the answer is over.
 */
import type { JsonObject } from '../../src/base/text/json_object.ts';
import { needsModel } from './refusals.ts';
import { answerByRules } from './rules/answer_by_rules.ts';
import { type Skill, type SkillName, skills } from './skills.ts';

/** Fails with a `Refusal`. */
export interface Model {
  whole(skill: SkillName, body: JsonObject, signal: AbortSignal): Promise<unknown>;
  pieces(skill: SkillName, body: JsonObject, signal: AbortSignal): AsyncIterable<string>;
}

/** Answers by rules, by a model, or by the rules when the model fails. */
export class AnswerSource {
  /** Who has answered, for the log. */
  road: 'rules' | 'model' = 'rules';

  constructor(private readonly model: Model | null) {}

  async whole(skill: SkillName, body: JsonObject, signal: AbortSignal): Promise<unknown> {
    const { model } = this;
    const known = answerByRules(skill, body);
    if (known !== undefined && (!model || hasExactRules(skill))) return known;
    if (!model) return unclearAnswer(skill);
    this.road = 'model';
    try {
      // Without `await`, a failure of the model would pass by this `catch`, and the rules could
      // not step in.
      return await model.whole(skill, body, signal);
    } catch (error) {
      if (known === undefined) throw error;
      this.road = 'rules';
      return known;
    }
  }

  async *pieces(skill: SkillName, body: JsonObject, signal: AbortSignal): AsyncGenerator<string> {
    const { model } = this;
    const known = answerByRules(skill, body);
    if (known !== undefined && (!model || hasExactRules(skill))) return yield textOf(known);
    if (!model) throw needsModel();
    this.road = 'model';
    let hasBegun = false;
    try {
      for await (const piece of model.pieces(skill, body, signal)) {
        // Once a piece is out, the rules can no longer take over: their whole answer would be
        // appended to half of another.
        hasBegun = true;
        yield piece;
      }
    } catch (error) {
      // Who wants to talk reads why there is no answer, and can try again.
      if (hasBegun || known === undefined || skill === 'chat') throw error;
      this.road = 'rules';
      yield textOf(known);
    }
  }
}

function unclearAnswer(name: SkillName): object {
  const skill: Skill = skills[name];
  if (!skill.unclear) throw needsModel();
  return skill.unclear;
}

function textOf(answer: string | object): string {
  return typeof answer === 'string' ? answer : JSON.stringify(answer);
}

function hasExactRules(skill: SkillName): boolean {
  // The mere presence of the key counts, even if its value were false.
  return 'hasExactRules' in skills[skill];
}
