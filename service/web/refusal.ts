/** Thrown in place of an answer. The text for the user goes by the code (`syncErrorMessage`). */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    readonly status = 200,
    readonly retryAfterSeconds?: number,
  ) {
    super(`Refused with ${code}`);
  }
}

/** A refusal with a text that tells the user more than that of a code. */
export class ExplainedRefusal extends Refusal {
  constructor(
    readonly text: string,
    code = invalid,
    status?: number,
  ) {
    super(code, status);
  }
}

/** The device has given this request up and sent a later one, which came first. */
export class LateRefusal extends Refusal {
  constructor(
    /** When the later one was sent. A device whose clock was set back goes on from there. */
    readonly latest: number,
  ) {
    super(pullFirst);
  }
}

export class TooLong extends Refusal {
  constructor() {
    super(badForm);
  }
}

export const invalid = -1;
export const pullFirst = -21;
export const serverError = -10;
export const badForm = -20;

export function sessionOver(): Refusal {
  return new Refusal(-11, 401);
}
