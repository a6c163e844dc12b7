/** What a skill is given: plain texts. A list or a record goes as its JSON text. */
export type SkillBody = Readonly<Record<string, string>>;

/** The assistant's service, for whoever uses the app now. Both ways end at once when the signal does. */
export interface Skills {
  /** The whole answer. Fails with a `SkillError`, or a `CanceledException` when it was stopped. */
  request(skill: string, body: SkillBody, signal: AbortSignal): Promise<string>;
  /** The answer as it comes. What was given stays, however it ends. */
  stream(skill: string, body: SkillBody, signal: AbortSignal): AsyncIterable<string>;
}
