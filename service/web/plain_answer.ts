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
