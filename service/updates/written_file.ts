import { readFile } from 'node:fs/promises';

/** A JSON file that somebody writes by hand while the service runs. A mistake in it leaves what it said before. */
export class WrittenFile<Content> {
  private text: string | null = null;
  private content: Content | null = null;

  constructor(
    private readonly path: string,
    /** Gives null for what is not as it should be. */
    private readonly read: (json: unknown) => Content | null,
    private readonly print: (line: string) => void,
  ) {}

  /** What the file says now. Null while there is none. */
  async load(): Promise<Content | null> {
    const text = await readFile(this.path, 'utf8').catch(error =>
      error.code === 'ENOENT' ? null : this.text,
    );
    if (text === this.text) return this.content;
    this.text = text;
    if (text === null) this.content = null;
    else this.take(text);
    return this.content;
  }

  private take(text: string): void {
    try {
      // Some editors begin a file with a mark of their own.
      const content = this.read(JSON.parse(text.replace(/^\uFEFF/, '')));
      if (content === null) throw new TypeError('It says something else');
      this.content = content;
      this.print(`已读取 (read): ${this.path}`);
    } catch {
      this.print(`内容不正确，未采用 (not as it should be, left out): ${this.path}`);
    }
  }
}
