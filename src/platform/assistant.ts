/** Where a service for the assistant listens, and what lets its caller in. */
export interface AssistantService {
  /** Without a slash at its end. */
  readonly address: string;
  readonly token: string;
}

export interface Assistant {
  /** The one of this app alone, which ends with it. It is started when somebody asks for it first. */
  start(): Promise<AssistantService>;
}
