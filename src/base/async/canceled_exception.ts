/** The user canceled, or the answer that was waited for broke off. */
export class CanceledException extends Error {
  override readonly name = 'CanceledException';
}
