/** support: kept for good. cache: may vanish at any time. */
export type FileFolder = 'support' | 'cache';

export interface PickedFile {
  readonly name: string;
  readonly type: string;
  readonly bytes: Uint8Array;
}

export interface PickOptions {
  /** Endings such as ".ics" or types such as "image/*". */
  readonly accept?: readonly string[];
  readonly multiple?: boolean;
  /** Has the user take a photo in place of choosing a file. */
  readonly fromCamera?: boolean;
}

/** The app's own files, by a path inside one of its folders. A path that would leave the folder is refused. */
export interface AppFiles {
  read(folder: FileFolder, path: string): Promise<Uint8Array | null>;
  /** Writes beside the old file, flushes, and renames over it: a crash leaves the old or the new one whole. */
  write(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void>;
  append(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void>;
  rename(folder: FileFolder, from: string, to: string): Promise<void>;
  remove(folder: FileFolder, path: string): Promise<void>;
  /** The names of files and folders in this folder. */
  list(folder: FileFolder, path?: string): Promise<readonly string[]>;
}

/** Files that the user chooses. */
export interface UserFiles {
  /** Whether `fromCamera` has an effect. */
  readonly canTakePhotos: boolean;
  /** Empty when the user cancels. */
  pick(options?: PickOptions): Promise<readonly PickedFile[]>;
  /** False when the user cancels. */
  save(name: string, bytes: Uint8Array, type?: string): Promise<boolean>;
}
