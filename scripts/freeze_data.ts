// node scripts/run.mjs freeze_data VERSION: keeps a data folder of this version in tests/data_folders, with one of everything
// that a user can keep in it. Every later version must show the same.
import { writeFile } from 'node:fs/promises';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { createDeviceInShanghai, freeze, shownFileOf } from '../tests/harness/data_folders.ts';
import { keepEveryKindOfData } from '../tests/harness/every_kind_of_data.ts';
import { shownData } from '../tests/harness/shown_data.ts';

const version = process.argv[2];
if (!version) throw new Error('The version of the app is missing');
const device = await createDeviceInShanghai();
await keepEveryKindOfData(device);
const closed = await device.reopen();
await freeze(closed.dataFolder, version);
await writeFile(shownFileOf(version), shownData(await startServices(closed)));
await closed.dispose();
