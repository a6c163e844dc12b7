/*
 * Turns the words of a command line into one call to the backup, restore or account functions, and
 * prints the outcome. Words are checked before any work starts, and a wrong form throws the usage
 * text as its error. Errors of the work itself pass through to the caller, so a line such as
 * "saved" appears only after success.
 */
import { resolve } from 'node:path';
import { readPlaces } from '../settings.ts';
import { deleteAccount, listAccounts } from './accounts.ts';
import { backUp, backUpToday } from './backup.ts';
import { restore } from './restore.ts';

type Print = (line: string) => void;

const usage = `npm run service                     启动 (start)
npm run service -- install          随系统启动，每天备份 (with systemd: starts at boot, backs up each day)
npm run service -- build            只构建，不启动 (only build what is new)
npm run service -- backup [FILE]    备份 (back up)
npm run service -- restore FILE     恢复 (put a backup back)
npm run service -- accounts         账号列表 (accounts, and how much each uses)
npm run service -- delete ADDRESS   删除账号 (delete an account)
安装后也可以 (once installed, also): corvel-calendar update | backup | restore | accounts | delete`;

/**
 * Does what whoever runs the service asks for on the command line. The service may run meanwhile, except for `restore`.
 */
export async function runCommand(
  words: readonly string[],
  env: NodeJS.ProcessEnv,
  print: Print,
): Promise<void> {
  const [command, value = '', ...others] = words;
  const places = readPlaces(env);
  // npm goes to the folder of the service first, but the user names a file from where they are.
  const file = resolve(env.INIT_CWD ?? '', value);
  // In UTC. A daily backup takes its name from this, and `restore` gets only the digits:
  // `2026-01-08T12:00:05.123Z` becomes `20260108120005123`.
  const now = new Date().toISOString();
  const isAlone = command === 'accounts' || (command === 'backup' && value === '');
  // The value must be absent exactly when the command stands alone. `accounts x` fails, since it
  // has a value but wants none; `delete` fails, since it has none but wants one. `backup` passes
  // either way.
  if (others.length > 0 || (value === '') !== isAlone) throw new Error(usage);
  switch (command) {
    case 'backup':
      if (value) await backUp(places, file);
      return print(`已备份 (saved): ${value ? file : await backUpToday(places, now)}`);
    case 'restore': {
      const replaced = await restore(places, file, now.replace(/\D/g, ''));
      if (replaced) print(`原有数据保留在 (what was there is kept in): ${replaced}`);
      return print('已恢复 (restored)');
    }
    case 'accounts':
      for (const { address, bytes, devices, lastUse } of await listAccounts(places.database, Date.now())) {
        const day = new Date(lastUse).toISOString().slice(0, 10);
        print(
          [`${(bytes / 1e6).toFixed(1)} MB`.padStart(12), day, `${devices}`.padStart(3), address].join('  '),
        );
      }
      return;
    case 'delete':
      await deleteAccount(places.database, value);
      return print(`已删除 (deleted): ${value}`);
    default:
      throw new Error(usage);
  }
}
