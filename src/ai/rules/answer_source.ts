import { SkillError } from '../../ai_client/skill_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { answerByRules, type RuleAnswer } from './answer_by_rules.ts';
import { type Skill, type SkillName, skills } from './skills.ts';

export interface Model {
  whole(skill: SkillName, body: JsonObject, signal: AbortSignal): Promise<unknown>;
  pieces(skill: SkillName, body: JsonObject, signal: AbortSignal): AsyncIterable<string>;
}

export const unansweredText = '这个问题我还答不上来，可以换个说法，比如“1月30日是星期几”。';

/** Answers by rules, by a model, or by the rules when the model fails. */
export class AnswerSource {
  /** What has answered, for the log. */
  road: 'rules' | 'model' = 'rules';
  /** Whether the rules have answered in place of a model that could not. */
  hasFailed = false;

  /** `findModel` is called only where the rules are not enough. */
  constructor(private readonly findModel: () => Promise<Model | null>) {}

  async whole(skill: SkillName, body: JsonObject, signal: AbortSignal): Promise<unknown> {
    const { known, model } = await this.begin(skill, body);
    if (!model) return known ?? unclearAnswer(skill);
    try {
      return await model.whole(skill, body, signal);
    } catch (error) {
      if (known === undefined || signal.aborted) throw error;
      this.road = 'rules';
      this.hasFailed = true;
      return known;
    }
  }

  async *pieces(skill: SkillName, body: JsonObject, signal: AbortSignal): AsyncGenerator<string> {
    const { known, model } = await this.begin(skill, body);
    if (!model) return yield answerText(known ?? refuse());
    let hasBegun = false;
    try {
      for await (const piece of model.pieces(skill, body, signal)) {
        hasBegun = true;
        yield piece;
      }
    } catch (error) {
      // Whoever wants to talk reads why there is no answer, and can try again.
      if (hasBegun || known === undefined || skill === 'chat' || signal.aborted) throw error;
      this.road = 'rules';
      yield answerText(known);
    }
  }

  /** What the rules know, and the model that is asked all the same. */
  private async begin(
    skill: SkillName,
    body: JsonObject,
  ): Promise<{ known: RuleAnswer; model: Model | null }> {
    const known = body.isRuled ? undefined : answerByRules(skill, body);
    const model = known !== undefined && hasExactRules(skill) ? null : await this.findModel();
    this.road = model ? 'model' : 'rules';
    return { known, model };
  }
}

function unclearAnswer(name: SkillName): object {
  const skill: Skill = skills[name];
  return skill.unclear ?? refuse();
}

function refuse(): never {
  throw new SkillError('refused', unansweredText);
}

export function answerText(answer: unknown): string {
  return typeof answer === 'string' ? answer : JSON.stringify(answer);
}

function hasExactRules(skill: SkillName): boolean {
  return 'hasExactRules' in skills[skill];
}
