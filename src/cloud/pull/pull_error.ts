/** A pull, or that of one kind, has not come to its end. The text is for the user. */
export class PullError extends Error {
  override readonly name = 'PullError';

  constructor(
    message: string,
    /** The same question may have an answer later. */
    readonly mayPass: boolean,
    /** What the service has answered, if it has. */
    readonly code = 0,
  ) {
    super(message);
  }
}
