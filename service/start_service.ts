export interface ServiceOptions {
  /** Where the SQLite file lies; or a postgres:// address. */
  readonly database: string;
  readonly port?: number;
  readonly host?: string;
}

export interface RunningService {
  /** Without a slash at its end. */
  readonly address: string;
  stop(): Promise<void>;
}
