import { SqlError } from './sqlite.ts';

/**
 * Runs the work once more when the connection to the database has broken off, since the next call makes a new one.
 * Nobody knows how far the work had come, so doing it twice must do no harm.
 */
export async function runWithReopen<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof SqlError) || error.kind !== 'closed') throw error;
    return work();
  }
}
