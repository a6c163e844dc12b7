/** Thrown when the host, or another window that was asked, went away before it answered. */
export class DisconnectedError extends Error {
  override readonly name = 'DisconnectedError';

  constructor() {
    super('The connection is closed');
  }
}
