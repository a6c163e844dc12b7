/** Thrown for a text from outside that cannot be read. `source` is the offending part. */
export class FormatError extends Error {
  override readonly name = 'FormatError';

  constructor(
    message: string,
    readonly source = '',
  ) {
    super(message);
  }
}
