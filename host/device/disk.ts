import { chmodSync, closeSync, constants, openSync, renameSync } from 'node:fs';
import { copyFile, open, readFile, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { SqlError, type SqlErrorKind } from '../../src/platform/sqlite.ts';

/** Files that the app makes are for its owner, also where the folder is open to everybody. */
export const privateFile = 0o600;
export const privateFolder = 0o700;

/**
 * The end of a name that a write leaves behind when it was cut off. The next write of the same file takes its place.
 */
export const unfinishedEnding = '.unfinished';

/** Replaces a file. Whoever reads finds the old content or the new one whole, even after a power cut. */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  const unfinished = path + unfinishedEnding;
  try {
    const file = await open(unfinished, 'w', privateFile);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    await renamePatiently(unfinished, path);
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {});
    throw saveErrorOf(error);
  }
  await flushFolder(dirname(path));
}

/**
 * Copies a damaged file, and gives the path of the copy: somebody may still get out of it what the app could not read.
 */
export function keepDamaged(path: string): Promise<string> {
  return keepCopy(path, 'damaged');
}

/** Copies a file beside itself, under a name that says why. Gives the path of the copy. */
export async function keepCopy(path: string, reason: string): Promise<string> {
  for (let number = 1; ; number++) {
    const kept = `${path}.${reason}-${number}`;
    try {
      await copyFile(path, kept, constants.COPYFILE_EXCL);
      closeToOthers(kept);
      return kept;
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error;
    }
  }
}

/** Makes the file if it is missing, for its owner only. */
export function claimFile(path: string): void {
  try {
    closeSync(openSync(path, 'wx', privateFile));
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') throw error;
    closeToOthers(path);
  }
}

/** Closes to other users what an earlier start may have left open. */
export function closeToOthers(path: string, mode = privateFile): void {
  try {
    chmodSync(path, mode);
  } catch {
    // It is not there, or belongs to somebody who knows better.
  }
}

const saveProblems: Readonly<Record<string, SqlErrorKind>> = {
  ENOSPC: 'full',
  EDQUOT: 'full',
  EACCES: 'readonly',
  EPERM: 'readonly',
  EROFS: 'readonly',
};

/** Says by its kind why a file could not be written, where the disk is the reason. */
export function saveErrorOf(error: unknown): unknown {
  const kind = saveProblems[errorCode(error)];
  return kind && error instanceof Error ? new SqlError(kind, error.message) : error;
}

/** Makes a rename last through a power cut where the file system offers that; Windows does it by itself. */
export async function flushFolder(path: string): Promise<void> {
  try {
    const folder = await open(path, 'r');
    await folder.sync().finally(() => folder.close());
  } catch {
    // The new name is in place all the same.
  }
}

export function readFileIfAny(path: string): Promise<Uint8Array | null> {
  return readFile(path).catch(error => {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  });
}

/** Node.js names its errors by a code such as "ENOENT". */
export function errorCode(error: unknown): string {
  return error instanceof Error && 'code' in error ? String(error.code) : '';
}

/** Renames a file, if need be with several tries: on Windows a virus scanner may hold a fresh one for a moment. */
async function renamePatiently(from: string, to: string): Promise<void> {
  for (let wait = 10; ; wait *= 2) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (process.platform !== 'win32' || wait > 1_000) throw error;
      await pause(wait);
    }
  }
}

/** Does the same at once, for the few files that are written while the process may be ending. */
export function renamePatientlyNow(from: string, to: string): void {
  for (let wait = 10; ; wait *= 2) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || wait > 500) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, wait);
    }
  }
}
