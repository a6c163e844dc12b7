/*
 * Lets three model devices of one user edit and sync at random against each database, and checks
 * that they end with the same rows. `live` wraps each link so that calls can fail, runs forty
 * rounds with all devices at once, then syncs them in turn with no more calls lost on purpose. It
 * returns lists of what went wrong, which have to be empty.
 */
import { expect, test } from 'vitest';
import { randomFrom } from '../../tests/harness/random.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { KilledService } from '../../tests/servers/killed_service.ts';
import { type Link, ModelDevice, NoAnswer } from '../../tests/servers/model_device.ts';
import { TestSync } from '../../tests/servers/test_sync.ts';
import { codes, type Kind, kinds } from './kinds.ts';

/** Devices number their own shift plans, and two may both have an "inbox" among their todos. */
const tried = kinds.filter(({ code }) => code === codes.todo || code === codes.arrange);
const randomSeed = () => Math.floor(Math.random() * 1e6);

onEachDatabase(makeDatabase => {
  test.each(tried)('three devices hold the same $name in the end', async kind => {
    const clock = { instant: Date.UTC(2026, 0, 1) };
    await using sync = await TestSync.open(await makeDatabase(), clock);
    for (let run = 0; run < Number(process.env.RUNS ?? 5); run++) {
      const life = { kind, seed: randomSeed(), links: await sync.addUser(3) };
      const pass = (milliseconds: number) => {
        clock.instant += milliseconds;
      };
      // The seed stands on both sides: it cannot fail the test, but the report then shows which
      // run to repeat.
      expect(await live({ ...life, pass })).toEqual({ seed: life.seed, ...allIsWell });
    }
  });

  test('they do so when the service is killed in the middle', async () => {
    const database = await makeDatabase();
    const sync = await TestSync.open(database, { instant: Date.now() });
    const tokens = await sync.addTokens(3);
    await sync[Symbol.asyncDispose]();
    await using service = new KilledService(database);
    const killed = service.kill(100);
    const [kind] = tried as [Kind];
    const life = { kind, seed: randomSeed(), links: tokens.map(token => service.link(token)) };
    // The kill goes on beside the edits and is awaited only in `rest`, before the last syncs.
    expect(await live({ ...life, rest: () => killed })).toEqual({ seed: life.seed, ...allIsWell });
  });
});

const allIsWell = { unlike: [], unsettled: [], doubled: [], lost: [] };

interface Life {
  readonly kind: Kind;
  readonly seed: number;
  readonly links: readonly Link[];
  /** Lets time go by. */
  readonly pass?: (milliseconds: number) => void;
  /** Waits until nothing more goes wrong. */
  readonly rest?: () => Promise<void>;
}

/** Devices edit and sync at random, all at once. Each fifth answer is lost, and one device cannot read everything. */
async function live({ kind, seed, links, pass, rest }: Life) {
  let isOver = false;
  const created = new Set<string>();
  const removed = new Set<string>();
  let edits = 0;

  const people = links.map((link, index) => {
    // Each device draws its own numbers: of three links, seed 7 gives 21, 22 and 23, and seed 8
    // begins at 24.
    const random = randomFrom(seed * links.length + index);
    const lossy = async <T>(ask: () => Promise<T>): Promise<T> => {
      const fate = isOver ? 1 : random();
      // Below 0.1 the request never leaves. From there to 0.2 the work is done and only its answer
      // is missing, so a repeat must not make a second row.
      if (fate < 0.1) throw new NoAnswer();
      const answer = await ask();
      if (fate < 0.2) throw new NoAnswer();
      return answer;
    };
    const device = new ModelDevice(kind, 'ABC'[index] ?? '', {
      push: (...sent) => lossy(() => link.push(...sent)),
      pull: query => lossy(() => link.pull(query)),
    });

    function edit(): void {
      const [name, text] = device.texts[Math.floor(random() * device.texts.length)] ?? [];
      const choice = random();
      if (name === undefined || text === undefined || choice < 0.4) {
        const isShared = !kind.isNumbered && random() < 0.2;
        // Each unshared title makes the set larger, so its size is a number not used before: A0,
        // then B1.
        const title = isShared ? 'inbox' : `${device.name}${created.size}`;
        created.add(title);
        device.create(`${title}.${++edits}`, isShared ? title : undefined);
      } else if (choice < 0.8) {
        device.edit(name, `${titleOf(text)}.${++edits}`);
      } else {
        removed.add(titleOf(text));
        device.remove(name);
      }
    }

    async function spendARound(): Promise<void> {
      if (random() < 0.5) edit();
      // Not awaited yet, so that the next edit can fall into a running sync.
      const syncing = random() < 0.6 ? device.sync(random() < 0.5) : null;
      if (random() < 0.3) edit();
      await syncing;
    }
    return { device, spendARound };
  });

  const devices = people.map(({ device }) => device);
  const last = devices.at(-1) as ModelDevice;
  // Texts end with the count of edits, so this hides about one in ten: 3, 13, 23.
  last.canRead = text => !text.endsWith('3');
  for (let round = 0; round < 40; round++) {
    await Promise.all(people.map(({ spendARound }) => spendARound()));
    // Steps grow from 0 to 663 milliseconds, less than the whole seconds of the user clocks, so
    // several rounds can write within one second.
    pass?.(round * 17);
  }
  await rest?.();

  isOver = true;
  last.canRead = () => true;
  for (let round = 0; round < 20; round++) {
    for (const device of devices) for (const isPull of [true, false]) await device.sync(isPull);
  }
  const [first = [], ...others] = devices.map(({ held }) => held);
  const titles = first.map(titleOf);
  // Order counts in `unlike`. A title that some device has removed is not missed in `lost`, even
  // when another has edited it since.
  return {
    seed,
    unlike: others.filter(held => held.join() !== first.join()),
    unsettled: devices.flatMap(({ unsettled }) => unsettled),
    doubled: titles.filter((title, index) => titles.indexOf(title) < index),
    lost: [...created].filter(title => !removed.has(title) && !titles.includes(title)),
  };
}

function titleOf(text: string): string {
  return text.split('.')[0] ?? '';
}
