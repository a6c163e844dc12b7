import { existsSync, readFileSync, readSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { privateFile } from './disk.ts';
import { withFile } from './sqlite_head.ts';

/**
 * SQLite takes any log beside a file for the file's own, also when a backup was copied over the file. So the app gives a
 * file a new number before it changes it, and notes beside it which log goes with which number. Once the log is
 * empty, that note goes too: a log and its note are always copied together.
 */
export const logMarkEnding = '.log';

interface LogMark {
  /** In the head of the file, as its `application_id`. */
  readonly file: number;
  /** The first salt of the log. */
  readonly log: number;
}

const numberPlace = 68;
const saltPlace = 16;
const logHeadLength = 32;
/** Each time SQLite begins the log anew, its first salt is one more. */
const mostRestarts = 2 ** 16;

/** Null where the head is not that of a database. */
export function readFileNumber(file: number): number | null {
  const head = readStart(file, numberPlace + 4);
  return head?.toString('latin1', 0, 15) === 'SQLite format 3' ? head.readInt32BE(numberPlace) : null;
}

/** A copy that is put in the place of the file would be known as such. */
export function hasOwnLog(path: string): boolean {
  return findOwnMark(path) !== null;
}

/** Before SQLite opens the file. Gives the new name of the log when that belongs to another file. */
export function setStrangeLogAside(path: string): string | null {
  const mark = findOwnMark(path);
  if (!mark) return null;
  const number = withFile(path, 'r', readFileNumber);
  if (number === null || number === mark.file) return null;
  let count = 1;
  while (existsSync(`${path}-wal.replaced-${count}`)) count++;
  const keptAs = `${path}-wal.replaced-${count}`;
  renameSync(`${path}-wal`, keptAs);
  rmSync(`${path}-shm`, { force: true });
  removeMark(path);
  return keptAs;
}

/** Once the file has its number. Without the mark, as after a full disk or a power cut, the log counts. */
export function markLog(path: string, file: number): void {
  const log = readLogNumber(path);
  if (log === null) return;
  try {
    writeFileSync(path + logMarkEnding, JSON.stringify({ file, log }), { mode: privateFile });
  } catch (error) {
    console.error('[markLog]', error);
  }
}

export function removeMark(path: string): void {
  rmSync(path + logMarkEnding, { force: true });
}

export function isLogEmpty(path: string): boolean {
  return readLogNumber(path) === null;
}

/** The mark that was made for the log which is there. Logs of earlier versions have none. */
function findOwnMark(path: string): LogMark | null {
  const log = readLogNumber(path);
  if (log === null) return null;
  try {
    const mark: LogMark = JSON.parse(readFileSync(path + logMarkEnding, 'utf8'));
    return (log - mark.log) >>> 0 < mostRestarts ? mark : null;
  } catch {
    return null;
  }
}

/** Null when there is nothing in it. */
function readLogNumber(path: string): number | null {
  if (!existsSync(`${path}-wal`)) return null;
  return (
    withFile(`${path}-wal`, 'r', file => readStart(file, logHeadLength))?.readUInt32BE(saltPlace) ?? null
  );
}

function readStart(file: number, length: number): Buffer | null {
  const start = Buffer.alloc(length);
  return readSync(file, start, 0, length, 0) === length ? start : null;
}
