import { createHash } from 'node:crypto';
import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { ExplainedRefusal } from '../web/refusal.ts';
import type { PictureReader, PictureWord } from './picture_reader.ts';
import type { ReadingProcess } from './reading_process.ts';

const patience = 30_000;
const idleTime = 120_000;
/** Pictures whose words are kept: an app asks for the table in a picture first, then for its words. */
const mostKept = 10;
const unreadable = () => new ExplainedRefusal('图片无法读取，请重新选择。', 216201);
const tooLate = () => new ExplainedRefusal('请求超时，请稍后重试。', 216202);

interface PictureNeeds {
  isReady(): boolean;
  start(): ReadingProcess;
}

/** Reads one picture after the other, in a process that ends when there are no more. */
export class PictureQueue implements PictureReader {
  private readonly queue = new SerialQueue();
  private readonly known = new Map<string, readonly PictureWord[]>();
  private process: ReadingProcess | null = null;
  private idle: NodeJS.Timeout | undefined;

  constructor(private readonly needs: PictureNeeds) {}

  get isReady(): boolean {
    return this.needs.isReady();
  }

  async read(picture: Uint8Array, signal: AbortSignal): Promise<readonly PictureWord[]> {
    const name = createHash('sha256').update(picture).digest('base64');
    return this.queue.run(async () => {
      signal.throwIfAborted();
      clearTimeout(this.idle);
      try {
        const words = this.known.get(name) ?? (await this.readAnew(picture, signal));
        this.keep(name, words);
        return words;
      } finally {
        this.idle = setTimeout(() => this.stop(), idleTime).unref();
      }
    });
  }

  stop(): void {
    clearTimeout(this.idle);
    this.process?.end();
    this.process = null;
    this.known.clear();
  }

  private async readAnew(picture: Uint8Array, signal: AbortSignal): Promise<readonly PictureWord[]> {
    this.process ??= this.needs.start();
    const reading = this.process.read(picture);
    let giveUp = (_: Error) => {};
    const givenUp = new Promise<never>((_, reject) => {
      giveUp = reject;
    });
    const timer = setTimeout(() => giveUp(tooLate()), patience);
    const leave = () => giveUp(unreadable());
    signal.addEventListener('abort', leave);
    try {
      const words = await Promise.race([reading, givenUp]);
      if (!words) throw unreadable();
      return words;
    } catch (error) {
      // Nothing else stops the process, and after some pictures it may be unable to read another one.
      this.process?.end();
      this.process = null;
      throw error;
    } finally {
      clearTimeout(timer);
      signal.removeEventListener('abort', leave);
    }
  }

  private keep(name: string, words: readonly PictureWord[]): void {
    this.known.delete(name);
    this.known.set(name, words);
    const [oldest = ''] = this.known.keys();
    if (this.known.size > mostKept) this.known.delete(oldest);
  }
}
