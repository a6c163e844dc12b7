import type { TodoRow } from '../../events/model/todo_item.ts';
import { itemColumns, itemSchema } from '../../events/store/item_schema.ts';

type Column = keyof TodoRow;

const columns: Readonly<Record<Column, string>> = {
  id: 'TEXT PRIMARY KEY',
  categoryId: 'TEXT',
  remoteId: 'TEXT',
  ...itemColumns,
  exDates: 'TEXT',
  color: 'TEXT',
  specialData: 'TEXT',
  createdAt: 'TEXT',
  updatedAt: 'TEXT',
  deletedAt: 'TEXT',
  syncStatus: 'INTEGER',
  needsCloudSync: 'INTEGER NOT NULL DEFAULT 0',
  syncRetryCount: 'INTEGER',
  lastSyncAttempt: 'TEXT',
  syncError: 'TEXT',
  isCompleted: 'INTEGER',
  completedAt: 'TEXT',
  listId: 'TEXT',
  priority: 'INTEGER',
  tagIds: 'TEXT',
  pendingCloudRelations: 'TEXT',
  unknownCloudFields: 'TEXT',
  repeatOffsetDate: 'TEXT',
  sortOrder: 'INTEGER',
  star: 'INTEGER',
  trackingLink: 'TEXT',
  checklist: 'TEXT',
  handPlace: 'TEXT',
};

export const todoColumns = Object.keys(columns) as Column[];

export const todoSchema = itemSchema('todos', columns, 8);
