import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { lastingId } from '../../base/csv/lasting_id.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { Device } from '../../platform/device.ts';
import type { Databases, SqlRow, Statement } from '../../platform/sqlite.ts';
import { creationOf } from '../../storage/table_schema.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type OldKind, oldEvents, oldNotes, oldPlans, oldRecords, oldTodos } from './old_kinds.ts';

const marks = 'imported_rows';
/** How many rows are stored at a time. A full folder takes a while, and tells how far it is. */
const atOnce = 2_000;

/**
 * Takes over what the user has made in the app before this one, and no account has. Each file goes once its rows are
 * stored. Where that fails or the app is cut off before, the next start finds the marks that were stored with the rows.
 */
export async function importOldData(services: Services): Promise<void> {
  const device = services.get(deviceKey);
  // Events and todos belong to calendars, lists and tags, which have to be there first.
  await Promise.all([
    services.get(calendarAccountManagerKey).load(),
    services.get(todoAccountStoreKey).load(),
    services.get(todoTagManagerKey).load(),
  ]);
  const toasts = services.get(toastCenterKey);
  const tell = (rows: string, share: number) =>
    toasts.showToast(`正在导入 ${rows}，已完成 ${Math.floor(share * 100)}%`);
  const imports = [
    () => importOldFile(device, oldEvents(services), tell),
    // Feeds are not taken over: they come again from their servers.
    () => device.oldDatabases.finish('rss.db', false),
    () => importOldFile(device, oldTodos(services), tell),
    () => importOldFile(device, oldNotes(services), tell),
    () => importOldFile(device, oldRecords(services), tell),
    () => importOldFile(device, oldPlans(services), tell),
  ];
  for (const run of imports) {
    // A file that fails stays for the next start.
    await run().catch(error => console.error('[LegacyLocalDataImporter]', error));
  }
}

export async function importOldFile<Item, Edit extends { readonly statements: Statement[] }>(
  { databases, oldDatabases }: Pick<Device, 'databases' | 'oldDatabases'>,
  kind: OldKind<Item, Edit>,
  tell: (rows: string, share: number) => unknown = () => {},
): Promise<void> {
  const { file, label, target } = kind;
  if (!oldDatabases.names.includes(file)) return;
  const rows = await oldDatabases.read(file);
  const own = rows?.filter(isOnlyHere) ?? [];
  const read = await Promise.all(
    own.map(async row => ({
      item: readRow(databases, kind, row),
      mark: await lastingId(JSON.stringify([file, row])),
    })),
  );
  const readable = read.flatMap(({ item, mark }) => (item === null ? [] : { item, mark }));
  const store = await databases.open(target, kind.schema(databases));
  try {
    await store.batch([creationOf(marks, { id: 'TEXT PRIMARY KEY' })]);
    const found = new Set((await store.query(`SELECT id FROM ${marks}`)).map(({ id }) => id));
    const missing = readable.filter(({ mark }) => !found.has(mark));
    for (let done = 0; done < missing.length; done += atOnce) {
      if (missing.length > atOnce) tell(`${missing.length} ${label}`, done / missing.length);
      const part = missing.slice(done, done + atOnce);
      await kind.store.change(edit => {
        for (const { item } of part) kind.put(edit, item);
        const values = [JSON.stringify(part.map(({ mark }) => mark))];
        edit.statements.push({
          sql: `INSERT OR IGNORE INTO ${marks} SELECT value FROM json_each(?)`,
          values,
        });
      });
    }
    if (missing.length > 0) {
      console.info(`[LegacyLocalDataImporter] 已导入 ${missing.length} ${label}`);
    }
    await kind.complete?.();
    await oldDatabases.finish(file, !rows || readable.length < own.length);
    // Without the marks, the same file can be laid there and read once more.
    await store.execute(`DROP TABLE ${marks}`);
  } finally {
    await store.close();
  }
}

/** Whether a row is nowhere else. What was sent to an account comes back from there. */
function isOnlyHere({ is_delete, sync_id }: SqlRow): boolean {
  return looseInteger(is_delete) !== 1 && looseInteger(sync_id) === 0;
}

function readRow<Item>(
  { unread }: Databases,
  { file, target, read }: Pick<OldKind<Item, never>, 'file' | 'target' | 'read'>,
  row: SqlRow,
): Item | null {
  try {
    return read(row);
  } catch {
    // The error is not logged, since it may quote the row.
    unread.add(target, `${file} ${row.id}`);
    return null;
  }
}
