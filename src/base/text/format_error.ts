/** A text from outside cannot be read; `source` is the offending part of it. */
export class FormatError extends Error {
  override readonly name = 'FormatError';

  constructor(
    message: string,
    readonly source = '',
  ) {
    super(message);
  }
}
