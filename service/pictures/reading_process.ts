import { type ChildProcess, spawn } from 'node:child_process';
import type { PictureWord } from './picture_reader.ts';

export interface ReadingProcess {
  /** One picture at a time. Null when it cannot be read. */
  read(picture: Uint8Array): Promise<readonly PictureWord[] | null>;
  end(): void;
}

/** Reads pictures in a process of its own: that takes a gigabyte, which only the end of a process gives back. */
export class ReadingChild implements ReadingProcess {
  private readonly child: ChildProcess;
  private answer: (words: readonly PictureWord[] | null) => void = () => {};

  /** `script` is the one that reads, `packages` the folder of what it needs. */
  constructor(script: string, packages: string) {
    this.child = spawn(process.execPath, [script, packages], {
      // An error in a library would print a line of its code, which may be half of the library.
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      serialization: 'advanced',
      windowsHide: true,
    });
    this.child.on('message', words => this.answer(words as readonly PictureWord[] | null));
    for (const event of ['error', 'exit']) this.child.on(event, () => this.answer(null));
  }

  read(picture: Uint8Array): Promise<readonly PictureWord[] | null> {
    return new Promise(resolve => {
      this.answer = resolve;
      // The process may have ended meanwhile.
      this.child.send(picture, error => error && resolve(null));
    });
  }

  end(): void {
    this.child.kill('SIGKILL');
  }
}
