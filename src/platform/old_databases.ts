import type { SqlRow } from './sqlite.ts';

/** Files that the app before this one has left. Each holds one table, which has its name. */
export interface OldDatabases {
  /** Such as "note.db", when the window was opened. As a rule there are none. */
  readonly names: readonly string[];
  /** Null when there is no such table. */
  read(name: string): Promise<readonly SqlRow[] | null>;
  /** Takes the file away, or leaves it under a name that nobody looks for. */
  finish(name: string, isKept: boolean): Promise<void>;
}

export const noOldDatabases: OldDatabases = {
  names: [],
  read: async () => null,
  async finish() {},
};
