import { existsSync, readFileSync, readSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { privateFile } from './disk.ts';
import { withFile } from './sqlite_head.ts';

/**
 * SQLite takes any log beside a file for the file's own, also when a backup was copied over the file. So the app gives a
 * file a new number whenever it writes the log into it, and notes beside it which log goes with which number. Once the
 * log is empty, that note goes too: a log and its note are always copied together.
 */
export const logMarkEnding = '.log';

interface LogMark {
  /** The number in the head of the file, its `application_id`. */
  readonly file: number;
  /** The salts of the log, which are others each time SQLite begins it anew. */
  readonly log: string;
}

const numberPlace = 68;
const saltPlace = 16;
const saltEnd = 24;
/** A longer log is written into the file, as SQLite itself does it: reading gets slower beyond that. */
const longLog = 4_000_000;

/** The number of a file. Null where its head is not that of a database. */
export function readFileNumber(file: number): number | null {
  const head = readStart(file, numberPlace + 4);
  return head?.toString('latin1', 0, 15) === 'SQLite format 3' ? head.readInt32BE(numberPlace) : null;
}

/** Sets a log aside that belongs to another file, and gives its new name. To be called before SQLite opens the file. */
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

/**
 * Notes which log goes with a file, once that has its number. Without the mark, as after a full disk or a power cut,
 * the log counts.
 */
export function markLog(path: string, file: number): void {
  try {
    const mark = { file, log: readSalts(path) };
    writeFileSync(path + logMarkEnding, JSON.stringify(mark), { mode: privateFile });
  } catch (error) {
    console.error('[markLog]', error);
  }
}

/** To be called before the file gets another number. */
export function removeMark(path: string): void {
  const mark = path + logMarkEnding;
  if (!existsSync(mark)) return;
  // A power cut may bring a deleted file back, but not what was in it.
  writeFileSync(mark, '', { flush: true });
  rmSync(mark);
}

/**
 * Whether the next change goes on in the present log. When that is empty or long, it begins another one. Some file
 * systems allow none.
 */
export function isLogUnderWay(path: string): boolean {
  const log = statSync(`${path}-wal`, { throwIfNoEntry: false });
  return !log || (log.size > 0 && log.size < longLog);
}

/** The mark that was made for the present log. Logs of earlier versions have none. */
function findOwnMark(path: string): LogMark | null {
  const log = readSalts(path);
  if (log === null) return null;
  try {
    const mark: LogMark = JSON.parse(readFileSync(path + logMarkEnding, 'utf8'));
    return mark.log === log ? mark : null;
  } catch {
    return null;
  }
}

/** What tells a log from others. Null when there is nothing in it. */
export function readSalts(path: string): string | null {
  if (!existsSync(`${path}-wal`)) return null;
  const head = withFile(`${path}-wal`, 'r', file => readStart(file, saltEnd));
  return head?.toString('hex', saltPlace) ?? null;
}

function readStart(file: number, length: number): Buffer | null {
  const start = Buffer.alloc(length);
  return readSync(file, start, 0, length, 0) === length ? start : null;
}
