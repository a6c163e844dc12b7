/*
 * Turns an error into a plain object that survives JSON, and back into an instance of its class,
 * so that `instanceof` and `kind` still work for the caller at the other end. Only the fields
 * listed in `SentError` cross; the stack does not.
 */
import { HttpError, type HttpErrorKind } from '../http.ts';
import { SqlError, type SqlErrorKind } from '../sqlite.ts';
import { DisconnectedError } from './disconnected_error.ts';

/** An error in the form in which it is sent, by which the other side can still tell what kind it is. */
export type SentError =
  | { readonly name: 'SqlError'; readonly kind: SqlErrorKind; readonly message: string }
  | { readonly name: 'HttpError'; readonly kind: HttpErrorKind; readonly message: string }
  | { readonly name: 'DisconnectedError' | 'Error'; readonly message: string };

export function toSentError(error: unknown): SentError {
  if (!(error instanceof Error)) return { name: 'Error', message: String(error) };
  const { message } = error;
  if (error instanceof SqlError) return { name: error.name, kind: error.kind, message };
  if (error instanceof HttpError) return { name: error.name, kind: error.kind, message };
  if (error instanceof DisconnectedError) return { name: error.name, message };
  // Other subclasses lose their class: a `TypeError` with the message "No call x" arrives as a
  // plain `Error` with that message.
  return { name: 'Error', message };
}

export function fromSentError(error: SentError): Error {
  switch (error.name) {
    case 'SqlError':
      return new SqlError(error.kind, error.message);
    case 'HttpError':
      return new HttpError(error.kind, error.message);
    // The sent message is not used here.
    case 'DisconnectedError':
      return new DisconnectedError();
    case 'Error':
      return new Error(error.message);
  }
}
