/*
 * Puts TelemetryQueue to the test together with the real TelemetryStorage and the files of a test
 * device. One test kills the app at random steps and lets the service's own route and database
 * judge the result; the others record what the sender is given. A new queue over the same files
 * stands for a new start of the app. Time passes when a test advances the device clock, so pauses
 * and expiry need no waiting.
 */
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { reportRoutes } from '../../../service/reports/report_routes.ts';
import { openDatabase } from '../../../service/storage/database.ts';
import { Call } from '../../../service/web/call.ts';
import { Fields } from '../../../service/web/fields.ts';
import { randomFrom } from '../../../tests/harness/random.ts';
import type { AppFiles } from '../../platform/files.ts';
import { type QueuedEvent, TelemetryQueue } from './telemetry_queue.ts';
import { TelemetryStorage } from './telemetry_storage.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

const event = (name: string, dedupeKey: string | null = null, text = ''): QueuedEvent => ({
  record: { event: name, params: { occurred_date: '2025-06-18', text } },
  dedupeKey,
});
const identity = async () => ({ app_id: 'cvcal', device_id: 'laptop' });
const named = (body: string): readonly string[] =>
  JSON.parse(body).events.map(({ event }: { readonly event: string }) => event);

test('killed at random while it writes and sends, and the service counts each event once', async () => {
  // The seed stands in the messages of the failed checks, so that the same course can be run
  // again.
  const seed = Math.floor(Math.random() * 1e9);
  const random = randomFrom(seed);
  await using device = await createTestDevice();
  const database = await openDatabase(join(device.dataFolder, 'service.db'));
  const route = reportRoutes(database, device.clock, 'token')['POST /report/event'];
  const send = async (body: string) => {
    await route?.handle(new Call(new Fields(JSON.parse(body)), '', { 'x-report-token': 'token' }, null));
    return true;
  };
  // Names whose enqueue has resolved. These are the ones the queue has promised to deliver.
  const stored: string[] = [];
  const bodies: string[] = [];
  // 60 starts over the same files and database. The last is not killed and has to deliver the
  // rest: at most 60 × 5 = 300 events, well within the 20 batches of 50 that one flush can send.
  for (let run = 0; run < 60; run++) {
    const isLast = run === 59;
    let kill = () => {};
    const killed = new Promise<void>(resolve => {
      kill = resolve;
    });
    let isDead = false;
    let writing = Promise.resolve();
    /** Runs a step of the app, which may be killed before it acts, or before it hears what came of it. */
    const step = async <T>(act: () => Promise<T>): Promise<T> => {
      // Below 0.1 the step is not carried out; from 0.1 up to 0.2 it is, but the app never learns
      // of it; from 0.2 on it goes through. So 0.15 in the sender leaves a batch that the service
      // has and the queue still holds.
      const end = isLast ? 1 : random();
      const result = isDead || end < 0.1 ? null : { value: await act() };
      if (!result || end < 0.2) {
        isDead = true;
        kill();
        // A promise that never settles holds the killed app where it is, so no code of the queue
        // runs on as if after an error.
        return new Promise<T>(() => {});
      }
      return result.value;
    };
    const files: Pick<AppFiles, 'read' | 'write' | 'rename'> = {
      read: (...file) => device.files.read(...file),
      write: (...file) =>
        step(() => {
          // Kept outside the step, because the sender runs beside the writes of the queue and can
          // kill the app while one is under way.
          writing = device.files.write(...file);
          return writing;
        }),
      rename: (...names) => device.files.rename(...names),
    };
    const queue = new TelemetryQueue({
      storage: new TelemetryStorage(files),
      clock: device.clock,
      identity,
      sender: body =>
        step(() => {
          bodies.push(body);
          return send(body);
        }),
    });
    const work = async () => {
      for (let index = 0; index < 5; index++) {
        const name = `e${run}_${index}`;
        // In about half the rounds a flush is already running when the event is added, so that
        // storing and sending overlap.
        const flushed = random() < 0.5 ? queue.flush() : null;
        await queue.enqueue([event(name)]);
        stored.push(name);
        await flushed;
      }
      await queue.flush();
    };
    await Promise.race([work(), killed]);
    // What the host has begun to write is there before the app starts again.
    await writing;
  }
  const batches = await database.run<{ readonly body: string }>('SELECT body FROM reports');
  await database.close();
  const counted = batches.flatMap(batch => named(batch.body));
  expect(new Set(counted).size, `seed ${seed}`).toBe(counted.length);
  // Just this direction is checked. An event may have been written although the app was killed
  // before enqueue resolved, so the service can have names that are not in stored.
  expect(
    stored.filter(name => !counted.includes(name)),
    `seed ${seed}`,
  ).toEqual([]);
  // Some batches did come twice, so this was put to the test.
  expect(bodies.length).toBeGreaterThan(batches.length);
});

// Revisions go to the files in turn: a is revision 1 in file 1, a and b are revision 2 in file 0.
// With file 0 damaged, the second queue goes on from revision 1 and writes a and c as revision 2.
// With both damaged, nothing is left but the d that comes afterwards.
test('one damaged file costs the last change, two are set aside and the queue begins anew', async () => {
  await using device = await createTestDevice();
  const sent: string[] = [];
  const open = () =>
    new TelemetryQueue({
      storage: new TelemetryStorage(device.files),
      clock: device.clock,
      identity,
      async sender(body) {
        sent.push(...named(body));
        return true;
      },
    });
  // JSON that breaks off in the middle, as after an interrupted write, so that parsing it throws.
  const damage = (file: number) =>
    device.files.write('support', `telemetry_v1/events.${file}.json`, new TextEncoder().encode('{"revi'));
  const first = open();
  await first.enqueue([event('a')]);
  await first.enqueue([event('b')]);
  await damage(0);
  const second = open();
  await second.enqueue([event('c')]);
  await damage(0);
  await damage(1);
  const third = open();
  await third.enqueue([event('d')]);
  await third.flush();
  expect(sent).toEqual(['d']);
  expect(await device.files.list('support', 'telemetry_v1')).toContain('events.0.json.damaged');
});

test('a batch that was not acknowledged comes again as it was, later and later, for 30 days', async () => {
  await using device = await createTestDevice();
  const { clock } = device;
  const bodies: string[] = [];
  let isHeard = false;
  const queue = new TelemetryQueue({
    storage: new TelemetryStorage(device.files),
    clock,
    identity,
    async sender(body) {
      bodies.push(body);
      return isHeard;
    },
  });
  await queue.enqueue([event('a')]);
  await queue.flush();
  await queue.enqueue([event('b')]);
  // The first failure at 0 s sets a pause of 30 s: the flush at 29 s sends nothing, the one at 30
  // s does. The next pause is 60 s, so 89 s is too early and 90 s is not. That makes three bodies,
  // all the same although b has been waiting since the first.
  for (const seconds of [29, 1, 59, 1]) {
    clock.advance(seconds * 1_000);
    await queue.flush();
  }
  expect(bodies).toHaveLength(3);
  expect(new Set(bodies).size).toBe(1);
  // The batch was frozen at 0 s and is now older than 30 days. It is dropped together with a, and
  // b goes out in a new one.
  clock.advance(30 * 86_400_000);
  isHeard = true;
  await queue.flush();
  expect(bodies.slice(3).map(body => named(body))).toEqual([['b']]);
});

// An event with 3,000 letters takes about 3,122 bytes in a batch: 31 make 96,782 and fit under
// 98,304 with the head, 32 would not. Of 1,001 events the last is refused, and 20 batches of 50
// take the rest in one flush. Text of 16,384 letters exceeds the limit for an event once names and
// quotes are added.
test.each<[string, added: readonly QueuedEvent[], batches: readonly number[]]>([
  ['50 events go in a batch', Array(120).fill(event('a')), [50, 50, 20]],
  ['long ones go in smaller batches', Array(50).fill(event('a', null, 'x'.repeat(3_000))), [31, 19]],
  ['1000 wait at most', Array(1_001).fill(event('a')), Array(20).fill(50)],
  ['one that is too long is left out', [event('a', null, 'x'.repeat(16_384)), event('b')], [1]],
  ['what is reported once a day is not repeated', [event('a', 'a'), event('a', 'a'), event('b', 'b')], [2]],
])('%s', async (_, added, batches) => {
  await using device = await createTestDevice();
  const sizes: number[] = [];
  const queue = new TelemetryQueue({
    storage: new TelemetryStorage(device.files),
    clock: device.clock,
    identity,
    async sender(body) {
      expect(new TextEncoder().encode(body).length).toBeLessThanOrEqual(98_304);
      // push returns the new length, which is at least 1, so the batch counts as acknowledged.
      return sizes.push(named(body).length) > 0;
    },
  });
  await queue.enqueue(added);
  await queue.flush();
  expect(sizes).toEqual(batches);
});
