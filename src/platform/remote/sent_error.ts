import { HttpError, type HttpErrorKind } from '../http.ts';
import { SqlError, type SqlErrorKind } from '../sqlite.ts';
import { DisconnectedError } from './disconnected_error.ts';

/** An error on its way to the other side, where whoever asked can still tell what kind it is. */
export type SentError =
  | { readonly name: 'SqlError'; readonly kind: SqlErrorKind; readonly message: string }
  | { readonly name: 'HttpError'; readonly kind: HttpErrorKind; readonly message: string }
  | { readonly name: 'DisconnectedError' | 'Error'; readonly message: string };

export function toSentError(error: unknown): SentError {
  if (error instanceof SqlError || error instanceof HttpError) {
    const { name, kind, message } = error;
    return { name, kind, message } as SentError;
  }
  if (error instanceof DisconnectedError) return { name: error.name, message: error.message };
  return { name: 'Error', message: error instanceof Error ? error.message : String(error) };
}

export function fromSentError(error: SentError): Error {
  switch (error.name) {
    case 'SqlError':
      return new SqlError(error.kind, error.message);
    case 'HttpError':
      return new HttpError(error.kind, error.message);
    case 'DisconnectedError':
      return new DisconnectedError();
    case 'Error':
      return new Error(error.message);
  }
}
