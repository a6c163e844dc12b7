/** Thrown when the user has canceled, or an awaited answer has broken off. */
export class CanceledException extends Error {
  override readonly name = 'CanceledException';
}
