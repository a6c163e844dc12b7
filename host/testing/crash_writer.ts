import { join } from 'node:path';
import { AppFolders } from '../device/app_folders.ts';
import { FilePreferences } from '../device/file_preferences.ts';
import { FolderDatabases } from '../device/folder_databases.ts';
import type { Writer } from './kill_while_writing.ts';

/** Counts up in every kind of store. */
export const write: Writer = async (folder, confirm) => {
  const preferences = await FilePreferences.open(join(folder, 'preferences.json'));
  const files = await AppFolders.open(join(folder, 'files'));
  const database = await new FolderDatabases(folder).open('counts.db', {
    version: 1,
    upgrade: async runner => {
      await runner.execute('CREATE TABLE counts (half INTEGER, count INTEGER)');
    },
  });
  for (let count = 1; ; count++) {
    const sql = 'INSERT INTO counts VALUES (?, ?)';
    await database.transaction(async runner => {
      await runner.execute(sql, [1, count]);
      await runner.execute(sql, [2, count]);
    });
    await preferences.write({ count, padding: 'x'.repeat(10_000) });
    await files.write('support', 'count', new TextEncoder().encode(String(count)));
    confirm(String(count));
  }
};
