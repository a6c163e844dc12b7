/** Why an event was not moved, in words for the user. Where it stood before, it still stands. */
export class TransferError extends Error {
  override readonly name = 'TransferError';
}
