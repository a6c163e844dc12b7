/*
 * Imports the events of each .ics fixture into one test device, reopens that device and checks
 * that the same files then offer nothing. Both rounds parse the same decoded texts, so what
 * differs between them is what the device has kept.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { decodeIcsBytes } from '../ics/read/decode_ics.ts';
import { parseIcsText } from '../ics/read/read_ics.ts';
import { EventImportSheetState } from './event_import_sheet.ts';
import { importMemoryKey } from './import_memory.ts';

const folder = fileURLToPath(new URL('../ics/read/fixtures', import.meta.url));

test('no file of any program offers itself a second time', async () => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2026, 1, 6) });
  const names = (await readdir(folder, { recursive: true })).filter(name => name.endsWith('.ics'));
  const texts = new Map<string, string>();
  for (const name of names) texts.set(name, decodeIcsBytes(await readFile(join(folder, name))));
  // A fixture that cannot be parsed counts as a file without events and so passes both rounds with
  // an empty list.
  const eventsOf = (text: string) => {
    try {
      return parseIcsText(text).events;
    } catch {
      return [];
    }
  };
  const services = await startServices(device);
  for (const text of texts.values()) {
    await new EventImportSheetState(services, eventsOf(text), { isFile: true }).importEvents();
  }

  const later = await startServices(await device.reopen());
  // The notes are read from the database here; without this the memory starts empty and the files
  // could be offered anew.
  await later.get(importMemoryKey).load();
  for (const [name, text] of texts) {
    const sheet = new EventImportSheetState(later, eventsOf(text), { isFile: true });
    expect(
      sheet.events.map(event => event.toDbMap()),
      name,
    ).toEqual([]);
  }
});
