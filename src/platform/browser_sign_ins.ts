export interface BrowserAnswer {
  readonly redirectUri: string;
  readonly parameters: Readonly<Record<string, string>>;
}

/** The name for this machine that a service accepts in the address to come back to. */
export type LoopbackName = '127.0.0.1' | 'localhost';

export interface BrowserSignIns {
  /**
   * Opens the page of a service in the user's own browser and waits at a loopback address until the browser comes back.
   * `redirect_uri` and a fresh `state` are added to the address; an answer with another state is none. Null when nobody
   * came back in time, or the user has given up.
   */
  signIn(address: string, name?: LoopbackName): Promise<BrowserAnswer | null>;
  /** Ends the waiting of sign-ins that this window has begun. */
  giveUp(): void;
}
