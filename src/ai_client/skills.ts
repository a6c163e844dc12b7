import { ServiceKey } from '../app_state/services.ts';
import type { JsonObject } from '../base/text/json_object.ts';
import type { AssistantAbilities } from '../platform/assistant.ts';

/** What a skill is given. Most take a list or a record as its JSON text. */
export type SkillBody = JsonObject;

/** The assistant's service, for whoever uses the app now. Both ways end at once when the signal does. */
export interface Skills {
  /** The whole answer. Fails with a `SkillError`, or a `CanceledException` when it was stopped. */
  request(skill: string, body: SkillBody, signal: AbortSignal): Promise<string>;
  /** The answer as it comes. What was given stays, however it ends. */
  stream(skill: string, body: SkillBody, signal: AbortSignal): AsyncIterable<string>;
  /** What the assistant can do. Ask when it is opened: what it will need is then fetched. */
  readAbilities(): Promise<AssistantAbilities>;
  /** The same, but starts nothing for it. Fails when nobody can tell. */
  findAbilities(): Promise<AssistantAbilities>;
}

/** The skills that the app uses, which answer by its own rules where they can. */
export const skillsKey = new ServiceKey<Skills>('skills');
