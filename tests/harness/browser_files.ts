/** What a browser gives to a page for files of its own (OPFS), in memory: as much of it as SQLite asks for. */
class FileInMemory {
  readonly kind = 'file';
  private bytes = new Uint8Array(4096);
  private size = 0;

  async createSyncAccessHandle() {
    return {
      read: (to: ArrayBufferView, { at = 0 } = {}) => {
        const found = this.bytes.subarray(at, Math.min(this.size, at + to.byteLength));
        bytesOf(to).set(found);
        return found.byteLength;
      },
      write: (from: ArrayBufferView, { at = 0 } = {}) => {
        this.resize(Math.max(this.size, at + from.byteLength));
        this.bytes.set(bytesOf(from), at);
        return from.byteLength;
      },
      truncate: (size: number) => this.resize(size),
      getSize: () => this.size,
      flush() {},
      close() {},
    };
  }

  private resize(size: number): void {
    this.bytes.fill(0, size, this.size);
    if (size > this.bytes.byteLength) {
      const grown = new Uint8Array(2 * size);
      grown.set(this.bytes);
      this.bytes = grown;
    }
    this.size = size;
  }
}

function bytesOf({ buffer, byteOffset, byteLength }: ArrayBufferView): Uint8Array {
  return new Uint8Array(buffer, byteOffset, byteLength);
}

class FolderInMemory {
  readonly kind = 'directory';
  private readonly entries = new Map<string, FileInMemory | FolderInMemory>();

  async getDirectoryHandle(name: string) {
    return this.entryOf(name, () => new FolderInMemory());
  }

  async getFileHandle(name: string) {
    return this.entryOf(name, () => new FileInMemory());
  }

  async removeEntry(name: string): Promise<void> {
    this.entries.delete(name);
  }

  async *[Symbol.asyncIterator]() {
    yield* this.entries;
  }

  private entryOf<Entry extends FileInMemory | FolderInMemory>(name: string, make: () => Entry): Entry {
    const entry = (this.entries.get(name) as Entry | undefined) ?? make();
    this.entries.set(name, entry);
    return entry;
  }
}

const root = new FolderInMemory();

/** Makes files available to SQLite as phones have it, which looks for them before it starts. */
export function provideBrowserFiles(): void {
  Object.assign(globalThis, {
    FileSystemHandle: Object,
    FileSystemDirectoryHandle: FolderInMemory,
    FileSystemFileHandle: FileInMemory,
  });
  // For a moment, the app puts a method of its own before this one.
  const storage = Object.create({ getDirectory: async () => root });
  Object.defineProperty(globalThis, 'navigator', { configurable: true, value: { storage } });
}

/** Writes over a database that nobody has open, from that byte of it on. */
export async function harmDatabase(
  folder: string,
  name: string,
  place: number,
  bytes: Uint8Array,
): Promise<void> {
  const files = await (await root.getDirectoryHandle(folder)).getDirectoryHandle('.opaque');
  for await (const [, file] of files) {
    if (!(file instanceof FileInMemory)) continue;
    const handle = await file.createSyncAccessHandle();
    const head = new Uint8Array(100);
    handle.read(head);
    // Where a file is a database, its pages follow what SQLite notes of it.
    if (new TextDecoder().decode(head).startsWith(`/${name}\0`)) handle.write(bytes, { at: 4096 + place });
  }
}
