import type { CalendarEvent } from '../model/calendar_event.ts';

/**
 * The stored event with what the cloud or its calendar's server answered to an earlier version of it. What the user has
 * changed since then still waits to be sent.
 */
export function withSyncState(stored: CalendarEvent, answered: CalendarEvent): CalendarEvent {
  const { remoteId, etag, googleSyncedRecurrenceFingerprint, lastSyncAttempt } = answered;
  // A changed day may have gone to another series meanwhile.
  const { icsUid, syncStatus, needsCloudSync, syncRetryCount, syncError } =
    stored.updatedAt?.toIso() === answered.updatedAt?.toIso() ? answered : stored;
  return stored.copyWith({
    remoteId,
    icsUid,
    etag,
    googleSyncedRecurrenceFingerprint,
    lastSyncAttempt,
    syncStatus,
    needsCloudSync,
    syncRetryCount,
    syncError,
  });
}
