import { PromptedModel } from '../../service/assistant/model/prompted_model.ts';
import type { SkillName } from '../../src/ai/rules/skills.ts';
import { SkillError } from '../../src/ai_client/skill_error.ts';
import type { SkillBody, Skills } from '../../src/ai_client/skills.ts';
import { allAssistantAbilities } from '../../src/platform/assistant.ts';
import { ScriptedModel } from '../servers/scripted_model.ts';
import type { ModelAnswers } from './conversation.ts';

/** A language model that says what a conversation has written down for it. It is asked as the service asks any other. */
export class PlayedModel implements Skills, AsyncDisposable {
  /** The answers of the turn that is played, by skill. A list answers several requests. */
  private answers: ModelAnswers = {};
  /** How many characters the model had to read since the turn began. */
  charactersRead = 0;
  private skill = '';
  private readonly counts = new Map<string, number>();

  private constructor(private readonly server: ScriptedModel) {
    server.answer = ({ messages }) => {
      const prompt = messages.map(({ content }) => content).join('\n\n');
      this.charactersRead += prompt.length;
      const count = this.counts.get(this.skill) ?? 0;
      this.counts.set(this.skill, count + 1);
      const said = [this.answers[this.skill] ?? []].flat()[count];
      return said === undefined ? { status: 500 } : { says: withNumbers(said, prompt) };
    };
  }

  static async start(): Promise<PlayedModel> {
    return new PlayedModel(await ScriptedModel.start());
  }

  beginTurn(answers: ModelAnswers = {}): void {
    this.answers = answers;
    this.charactersRead = 0;
    this.counts.clear();
  }

  async request(skill: string, body: SkillBody, signal: AbortSignal): Promise<string> {
    this.skill = skill;
    const answer = this.model.whole(skill as SkillName, body, signal).catch(fail);
    return JSON.stringify(await answer);
  }

  async *stream(skill: string, body: SkillBody, signal: AbortSignal): AsyncGenerator<string> {
    this.skill = skill;
    try {
      yield* this.model.pieces(skill as SkillName, body, signal);
    } catch {
      fail();
    }
  }

  readAbilities = async () => allAssistantAbilities;
  findAbilities = this.readAbilities;

  async [Symbol.asyncDispose](): Promise<void> {
    await this.server[Symbol.asyncDispose]();
  }

  private get model(): PromptedModel {
    return new PromptedModel(this.server.settings);
  }
}

/** Fails as the app hears of it. */
function fail(): never {
  throw new SkillError('refused');
}

/** Replaces names such as @看牙 by the numbers that the prompt gives them. */
function withNumbers(said: string, prompt: string): string {
  return said.replace(/@([^"@]+)/g, (name, title: string) => {
    const line = new RegExp(`"(#\\d+)(?: |"[^{}]*"(?:title|name)":")${title}`, 'g');
    return [...prompt.matchAll(line)].at(-1)?.[1] ?? name;
  });
}
