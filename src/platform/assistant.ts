/** Where a service for the assistant listens, and what lets its caller in. */
export interface AssistantService {
  /** Without a slash at its end. */
  readonly address: string;
  readonly token: string;
}

/** What a service for the assistant can do beyond its rules. What it cannot is not offered. */
export interface AssistantAbilities {
  /** There is a language model. */
  readonly model: boolean;
  /** It understands recordings. */
  readonly speech: boolean;
  /** It reads pictures. */
  readonly pictures: boolean;
}

export const allAssistantAbilities: AssistantAbilities = { model: true, speech: true, pictures: true };
export const noAssistantAbilities: AssistantAbilities = { model: false, speech: false, pictures: false };

export interface Assistant {
  /** The one of this app alone, which ends with it. It is started when somebody asks for it first. */
  start(): Promise<AssistantService>;
  /** What it will be able to do. Starts nothing. */
  findAbilities(): Promise<AssistantAbilities>;
  /** The same, and fetches what it will need: the user has opened the assistant. */
  prepare(): Promise<AssistantAbilities>;
}
