interface PlainOptions {
  readonly status?: number;
  readonly headers?: Readonly<Record<string, string>>;
}

/** What a handler gives when the answer is a text of its own: a page, a picture, a file. */
export class PlainAnswer {
  constructor(
    readonly type: string,
    readonly text: string,
    readonly options: PlainOptions = {},
  ) {}
}

/** One of the app's own files. The headers say its type. */
export class FileAnswer {
  constructor(
    readonly bytes: Uint8Array,
    readonly headers: Readonly<Record<string, string>>,
  ) {}
}
