import { DavStatusError } from '../caldav/ask_server.ts';
import {
  describeGoogleError,
  GoogleCalendarApiException,
  GoogleStateError,
} from '../google/google_errors.ts';
import { GraphError } from '../outlook/graph.ts';
import { TransferError } from './transfer_error.ts';

/** What the user can do something about; null for what may pass by itself. */
export function describeRefusal(error: unknown): string | null {
  if (error instanceof TransferError) return error.message;
  const isVendors = error instanceof GraphError || error instanceof GoogleCalendarApiException;
  if (!isVendors && !(error instanceof DavStatusError)) {
    return error instanceof GoogleStateError ? error.message : null;
  }
  const { status } = error;
  if (status > 0 && status !== 401) return `日历服务请求失败（${status}），原日程已保留`;
  return error instanceof GoogleCalendarApiException ? describeGoogleError(error) : error.message;
}
