import { TimeLimitError } from '../../base/async/time_limit.ts';
import { HttpError } from '../../platform/http.ts';
import { type GoogleResponse, googleErrorReason } from './google_response.ts';

/** An error whose message tells the user what to do. */
export class GoogleStateError extends Error {
  override readonly name = 'GoogleStateError';
}

/** Thrown when the service has refused. */
export class GoogleCalendarApiException extends Error {
  override readonly name = 'GoogleCalendarApiException';
  readonly status: number;
  readonly reason: string | null;

  constructor(
    response: GoogleResponse,
    /** What has failed, for the user. */
    readonly operation: string,
  ) {
    const reason = googleErrorReason(response);
    super(`${operation}: ${response.status} ${reason ?? ''}`);
    this.status = response.status;
    this.reason = reason;
  }
}

export function describeGoogleError(error: unknown): string {
  if (error instanceof GoogleStateError) return error.message;
  if (error instanceof GoogleCalendarApiException) return describeGoogleApiError(error);
  return error instanceof HttpError || error instanceof TimeLimitError
    ? '连接 Google 时网络中断，请检查网络后重试'
    : '连接 Google 失败，请稍后重试';
}

/** Whether only the user can mend this, by signing in again. */
export function isGooglePermissionError(error: unknown): boolean {
  if (error instanceof GoogleStateError) return /重新授权$/.test(error.message);
  return error instanceof GoogleCalendarApiException && isAuthError(error);
}

function isAuthError({ status, reason }: GoogleCalendarApiException): boolean {
  return status === 401 || (status === 403 && reason === 'insufficientPermissions');
}

function describeGoogleApiError(error: GoogleCalendarApiException): string {
  const { status, reason, operation } = error;
  if (isGoogleRateLimited(status, reason)) return `Google 日历请求过于频繁，请稍后重试 (${status})`;
  if (isAuthError(error)) return `Google 日历授权已失效或权限不足，请重新授权 (${status})`;
  return `${operation} 失败 (${status}${reason ? `, ${reason}` : ''})`;
}

export function isGoogleRateLimited(status: number, reason: string | null): boolean {
  const isByRate = reason === 'rateLimitExceeded' || reason === 'userRateLimitExceeded';
  return status === 429 || (status === 403 && isByRate);
}
