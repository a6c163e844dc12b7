/** A running service for the assistant: its address, and the token that it asks for. */
export interface AssistantService {
  /** Without a slash at its end. */
  readonly address: string;
  readonly token: string;
}

/** What a service for the assistant can do beyond its own rules. The rest is not offered. */
export interface AssistantAbilities {
  /** Whether it has a language model. */
  readonly model: boolean;
  /** Whether it understands recordings. */
  readonly speech: boolean;
  /** Whether it reads pictures. */
  readonly pictures: boolean;
}

export const allAssistantAbilities: AssistantAbilities = { model: true, speech: true, pictures: true };
export const noAssistantAbilities: AssistantAbilities = { model: false, speech: false, pictures: false };

export interface Assistant {
  /** Starts the app's own service, unless it runs already. It ends with the app. */
  start(): Promise<AssistantService>;
  /** Tells what the service will be able to do, without starting it. */
  findAbilities(): Promise<AssistantAbilities>;
  /** Tells the same, and fetches the packages that it will need: the user has opened the assistant. */
  prepare(): Promise<AssistantAbilities>;
}
