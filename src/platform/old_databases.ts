import type { SqlRow } from './sqlite.ts';

/** Database files that the app before this one has left. Each holds one table, which has the name of the file. */
export interface OldDatabases {
  /** The files that were there when the window opened, such as "note.db". As a rule there are none. */
  readonly names: readonly string[];
  /** Reads the rows of a file; null when it has no such table. */
  read(name: string): Promise<readonly SqlRow[] | null>;
  /** Removes the file, or keeps it under a name that is not looked for again. */
  finish(name: string, isKept: boolean): Promise<void>;
}

export const noOldDatabases: OldDatabases = {
  names: [],
  read: async () => null,
  async finish() {},
};
