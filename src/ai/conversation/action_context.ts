export interface RecentTurn {
  readonly role: 'user' | 'assistant';
  readonly content: string;
}

/** What goes along with a request, so that the service understands what it refers to. */
export interface ActionContext {
  readonly todoMaps: readonly Readonly<Record<string, unknown>>[];
  readonly recentTurns: readonly RecentTurn[];
  readonly contextText: string;
}
