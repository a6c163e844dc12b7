/*
 * Maps the fields of an event row to SQL types, from which both the list of column names and the
 * schema of the `events` table are derived, in the same order.
 */
import type { EventRow } from '../model/calendar_event.ts';
import { itemColumns, itemSchema } from './item_schema.ts';

type Column = keyof EventRow;

/**
 * The `Record` type stops compilation when a field of `EventRow` has no column here.
 */
const columns: Readonly<Record<Column, string>> = {
  id: 'TEXT PRIMARY KEY',
  categoryId: 'TEXT',
  remoteId: 'TEXT',
  icsUid: 'TEXT',
  etag: 'TEXT',
  googleSyncedRecurrenceFingerprint: 'TEXT',
  ...itemColumns,
  hasLocalReminderOverride: 'INTEGER DEFAULT 0',
  exDates: 'TEXT',
  color: 'TEXT',
  star: 'INTEGER DEFAULT 0',
  specialData: 'TEXT',
  syncStatus: 'INTEGER',
  needsCloudSync: 'INTEGER NOT NULL DEFAULT 0',
  syncRetryCount: 'INTEGER',
  lastSyncAttempt: 'TEXT',
  syncError: 'TEXT',
  createdAt: 'TEXT',
  updatedAt: 'TEXT',
  deletedAt: 'TEXT',
  recurrenceId: 'TEXT',
  recurrenceIdDate: 'TEXT',
  unknownCloudFields: 'TEXT',
  fileMark: 'TEXT',
};

export const eventColumns = Object.keys(columns) as Column[];

export const eventSchema = itemSchema('events', columns, 9);
