import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { type Fate, WishServer } from '../../src/cloud/queue/fixtures/wish_server.ts';
import { startWishing } from '../../src/cloud/queue/fixtures/wishing_app.ts';
import { randomFrom } from './random.ts';

const fates: readonly Fate[] = ['answered', 'answered', 'late', 'unreachable', 'refused', 'lost', 'silent'];
const pauses = [0, 100, 100, 1_000, 10_000, 200_000];
const killsPerRound = 20;

interface Outcome {
  readonly seed: number;
  /** What the server held after each round, and what it should have held. */
  readonly arrived: readonly string[];
  readonly wished: readonly string[];
}

/** Kills an app that often between changes, requests and answers, of which each may fail in its own way. */
export async function killQueue(kills: number, seed = Math.floor(Math.random() * 1e9)): Promise<Outcome> {
  const random = randomFrom(seed);
  const arrived: string[] = [];
  const wished: string[] = [];
  for (let round = 0; round * killsPerRound < kills; round++) {
    const outcome = await killInARound(`${round}`, random);
    arrived.push(...outcome.arrived);
    wished.push(...outcome.wished);
  }
  return { seed, arrived, wished };
}

async function killInARound(round: string, random: () => number): Promise<Omit<Outcome, 'seed'>> {
  const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
  const server = new WishServer(() => pick(fates));
  const ids = new Set<string>();
  let device = await createTestDevice();
  for (let kill = 0; kill < killsPerRound; kill++) {
    const { store } = await startWishing(device, { caldav: server });
    const wish = (text: string | null) => {
      // Some wishes were made before an earlier kill.
      const id = `${round}.${Math.max(0, kill - pick([0, 0, 0, 1]))}${pick(['a', 'b'])}`;
      ids.add(id);
      return store.wish(id, text).catch(() => {});
    };
    for (const pause of [pick(pauses), pick(pauses)]) {
      const stored = wish(pick([`${kill}.1`, `${kill}.2`, null]));
      await pick([() => stored, nextTurn, () => {}])();
      device.clock.advance(pause);
    }
    void wish(`${kill}.3`);
    // The app is killed between any two steps of what is going on.
    for (let step = random() * 60; step > 0; step--) await null;
    device = await device.reopen();
  }

  server.fateOf = () => 'answered';
  const { store, queue } = await startWishing(device, { caldav: server });
  const end = performance.now() + 5_000;
  while ([...ids].some(id => queue.isWaiting('event', id)) && performance.now() < end) {
    device.clock.advance(300_000);
    await nextTurn();
  }
  await device.dispose();
  return { arrived: server.wishes, wished: store.wishes.map(({ id, text }) => `${id}: ${text}`).sort() };
}
