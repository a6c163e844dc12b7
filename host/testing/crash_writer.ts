/*
 * Counts up in three kinds of store inside the given folder. countUp never returns, so this goes
 * on until the process is killed.
 */
import { join } from 'node:path';
import { AppFolders } from '../device/app_folders.ts';
import { FilePreferences } from '../device/file_preferences.ts';
import { FolderDatabases } from '../device/folder_databases.ts';
import { countUp } from './count_up.ts';
import type { Writer } from './kill_while_writing.ts';

export const write: Writer = async (folder, confirm) => {
  const preferences = await FilePreferences.open(join(folder, 'preferences.json'));
  const files = await AppFolders.open(join(folder, 'files'));
  const databases = new FolderDatabases(folder);
  // From 1 on, since readCounts expects twice as many rows as the highest count.
  await countUp({ preferences, files, databases }, 1, count => confirm(String(count)));
};
