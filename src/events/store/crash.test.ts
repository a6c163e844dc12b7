/*
 * Kills a writing process five times on the same data folder, and after each kill opens the
 * database again and compares what is stored with what the writer had confirmed.
 */
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { killWhileWriting } from '../../../host/testing/kill_while_writing.ts';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { importedEvents } from '../../../tests/harness/event_writer.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { at, daysOf } from '../series/fixtures/series.ts';
import { openEvents } from './fixtures/test_events.ts';

const writer = fileURLToPath(new URL('../../../tests/harness/event_writer.ts', import.meta.url));

test('whenever the app is killed, nothing confirmed is missing and nothing is half done', async () => {
  let device = await createTestDevice();
  const confirmed: string[] = [];
  // The confirmed steps pile up over the kills, so earlier rounds are checked again each time.
  for (let kill = 0; kill < 5; kill++) {
    confirmed.push(...(await killWhileWriting(writer, device.dataFolder)));
    device = await device.reopen();
    const { events } = await openEvents(device);
    const found = [...new Set(events.events.map(({ categoryId }) => categoryId))].flatMap(round =>
      stepsOf(round, events.eventsOfCategory(round)),
    );
    // More may be found than was confirmed, as a step can be stored before its confirmation gets
    // out.
    expect(found).toEqual(expect.arrayContaining(confirmed));
    const file = await device.openFile('events.db');
    expect(await file.query('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
  }
  await device.dispose();
});

/** The steps of a round that are stored. No step may be there in part. */
function stepsOf(round: string, events: readonly CalendarEvent[]): string[] {
  const series = events.filter(({ recurrence }) => recurrence);
  const imported = events.length - series.length;
  // Split or not, the series of a round must cover ten days together. This also rules out a round
  // without series, which would otherwise pass as starred.
  expect(series.flatMap(event => daysOf(event, at('2025-12-31')))).toHaveLength(10);
  // An import is there as a whole or not at all.
  expect([0, importedEvents]).toContain(imported);
  return [
    `added ${round}`,
    ...(series.every(({ star }) => star) ? [`starred ${round}`] : []),
    ...(series.length === 2 ? [`split ${round}`] : []),
    ...(imported > 0 ? [`imported ${round}`] : []),
  ];
}
