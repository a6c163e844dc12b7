import { ServiceKey } from '../app_state/services.ts';

/** What a skill is given: plain texts. A list or a record goes as its JSON text. */
export type SkillBody = Readonly<Record<string, string>>;

/** What the service can do beyond its rules. What it cannot is not offered. */
export interface Abilities {
  readonly model: boolean;
  readonly speech: boolean;
  readonly pictures: boolean;
}

/** The assistant's service, for whoever uses the app now. Both ways end at once when the signal does. */
export interface Skills {
  /** The whole answer. Fails with a `SkillError`, or a `CanceledException` when it was stopped. */
  request(skill: string, body: SkillBody, signal: AbortSignal): Promise<string>;
  /** The answer as it comes. What was given stays, however it ends. */
  stream(skill: string, body: SkillBody, signal: AbortSignal): AsyncIterable<string>;
  /** Ask when the assistant is opened: its own service is then there before the first question. */
  readAbilities(): Promise<Abilities>;
  /** Starts nothing for it. Fails when nobody can tell. */
  hasModel(): Promise<boolean>;
}

/** In place of the real ones. */
export const skillsKey = new ServiceKey<Skills>('skills');
