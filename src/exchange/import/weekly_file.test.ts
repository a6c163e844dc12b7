import { beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { randomFrom } from '../../../tests/harness/random.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { parseIcsText } from '../ics/read/read_ics.ts';
import { EventImportSheetState } from './event_import_sheet.ts';
import { importMemoryKey } from './import_memory.ts';

interface Entry {
  title: string;
  day: number;
  hour: number;
}

beforeEach(() => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

test('the same file each week, on one computer of the account after the other, with changes here and there', async () => {
  const random = randomFrom(Number(process.env.SEED ?? 7));
  const pick = (most: number) => Math.floor(random() * most);
  await using service = await TestService.start();
  await service.signUp('anna@example.com', 'secret');
  await using laptop = await CloudDevice.start(service);
  await using desktop = await CloudDevice.start(service);
  for (const device of [laptop, desktop]) await device.signIn('anna@example.com', 'secret');

  const file = new Map<string, Entry>();
  const places = new Map<string, string>();
  for (let week = 0; week < 5; week++) {
    for (let count = 0; count < 12; count++) {
      const uid = `${week}-${count}@work`;
      file.set(uid, { title: `会议${uid}`, day: 1 + pick(28), hour: pick(20) });
    }
    for (const entry of file.values())
      if (random() < 0.2) Object.assign(entry, { day: 1 + pick(28), hour: pick(20) });
    const [device, other] = week % 2 === 0 ? [laptop, desktop] : [desktop, laptop];
    await device.catchUp();
    // In the first week, both read the file before they have heard of each other.
    for (const { services } of week === 0 ? [other, device] : [device]) {
      const { events } = parseIcsText(textOf(file));
      await new EventImportSheetState(services, events, { isFile: true }).importEvents();
    }
    const manager = device.services.get(eventManagerKey);
    for (const { id, icsUid } of manager.events.filter(
      ({ icsUid: uid }) => file.has(uid) && random() < 0.2,
    )) {
      places.set(icsUid, `第${week}周的会议室`);
      await manager.saveEvent(id, event => event.copyWith({ location: places.get(icsUid) }));
    }
    await device.catchUp();
  }
  const expected = [...file].map(
    ([uid, { title, day, hour }]) => `${title} ${day} ${hour} ${places.get(uid) ?? ''}`,
  );
  for (const device of [laptop, desktop]) {
    await device.catchUp();
    const shown = device.services
      .get(eventManagerKey)
      .events.map(({ title, start, location }) => `${title} ${start?.day} ${start?.hour} ${location ?? ''}`);
    expect(shown.sort()).toEqual(expected.sort());
  }
});

test('two people at one computer import the same file, and what one has deleted is deleted for them alone', async () => {
  await using service = await TestService.start();
  const people = ['anna@example.com', 'ben@example.com'];
  for (const email of people) await service.signUp(email, 'secret');
  await using laptop = await CloudDevice.start(service);
  const entries = ['1', '2', '3'].map(uid => [uid, { title: uid, day: 1, hour: 9 }] as const);
  const shown: (readonly string[])[] = [];
  for (const [week, who] of [0, 1, 0].entries()) {
    await laptop.signIn(people[who] ?? '', 'secret');
    await laptop.settle();
    const { services } = laptop;
    await services.get(importMemoryKey).load();
    const { events } = parseIcsText(textOf(new Map(entries.slice(0, week + 1))));
    await new EventImportSheetState(services, events, { isFile: true }).importEvents();
    const manager = services.get(eventManagerKey);
    shown.push(manager.events.map(({ title }) => title).sort());
    const [first] = manager.events;
    if (first) await manager.deleteEvent(first.id);
    await laptop.settle();
    await laptop.users.signOut();
  }
  expect(shown).toEqual([['1'], ['1', '2'], ['2', '3']]);
});

function textOf(file: ReadonlyMap<string, Entry>): string {
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  const lines = [...file].flatMap(([uid, { title, day, hour }]) => [
    ...['BEGIN:VEVENT', `UID:${uid}`, `SUMMARY:${title}`],
    ...[`DTSTART:202703${twoDigits(day)}T${twoDigits(hour)}0000`, 'DURATION:PT1H', 'END:VEVENT'],
  ]);
  return ['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\r\n');
}
