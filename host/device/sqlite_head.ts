import { closeSync, openSync, readSync, writeSync } from 'node:fs';
import { FileHead, headLength } from '../../device/databases/mending/file_head.ts';

/**
 * The head of a file on the disk. To be made while this process does not have the file open: to close a file that was read
 * ends all locks that the process has on it.
 */
export class SqliteHead extends FileHead {
  constructor(private readonly path: string) {
    const bytes = new Uint8Array(headLength);
    const length = withFile(path, 'r', file => readSync(file, bytes));
    super(bytes.subarray(0, length));
  }

  override restore(layout: string): void {
    super.restore(layout);
    withFile(this.path, 'r+', file => writeSync(file, this.bytes));
  }
}

export function withFile<T>(path: string, flags: string, work: (file: number) => T): T {
  const file = openSync(path, flags);
  try {
    return work(file);
  } finally {
    closeSync(file);
  }
}
