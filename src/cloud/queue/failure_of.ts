import { TimeLimitError } from '../../base/async/time_limit.ts';
import { HttpError, type HttpErrorKind } from '../../platform/http.ts';
import type { SendFailure } from '../synced_kind.ts';

const beforeAnyRequest: readonly HttpErrorKind[] = ['unreachable', 'certificate', 'address'];
export const noAnswer = -100;
export const tooLate = 408;

/** The failure that an error of a sender stands for, so that senders need not catch it. */
export function failureOf(error: unknown): SendFailure {
  if (error instanceof TimeLimitError) return { isSent: false, code: tooLate };
  if (!(error instanceof HttpError)) {
    return { isSent: false, text: error instanceof Error ? error.message : String(error) };
  }
  const code = error.kind === 'timeout' ? tooLate : noAnswer;
  return { isSent: false, code, neverLeft: beforeAnyRequest.includes(error.kind) };
}
