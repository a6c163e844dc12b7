/*
 * Plays a random run of several devices that share one account and one service, then checks that
 * they end up showing the same periods. PeriodDevice puts together the part of the app that is
 * needed, and can end it and start it again on the same stored data. syncPeriodsAtRandom wraps
 * each device's requests with random failures, makes random changes, then turns the failures off
 * and lets the devices sync in turns until they agree. One seeded generator decides the faults,
 * changes and pauses, so an additional draw anywhere shifts all that come later.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { Services } from '../../src/app_state/services.ts';
import { AppSettings } from '../../src/app_state/settings/app_settings.ts';
import { CloudRequestThrottle } from '../../src/cloud/session/request_throttle.ts';
import { UserManager } from '../../src/cloud/session/user_manager.ts';
import { CycleSync, cycleSyncKey } from '../../src/cycle/cloud/cycle_sync.ts';
import { CycleManager, cycleManagerKey } from '../../src/cycle/store/cycle_manager.ts';
import { HttpError } from '../../src/platform/http.ts';
import { sentForm, TestService } from '../servers/test_service.ts';
import { Deadline, deadlyDevice } from './deadly_device.ts';
import { randomFrom } from './random.ts';
import { changesOfPeriods, periodsOn } from './random_periods.ts';

const anna = ['anna@example.com', 'secret'] as const;
const pauses = [0, 20, 1_000, 30_000];
/**
 * Tested against the texts of the changes, at their start only. A removing change with another
 * wording would get into the gentle runs and could make a note seem lost.
 */
const removing = /^(answers false|clears|deletes)/;
/**
 * Bounds the final syncing, so devices that never agree lead to a report and not to an endless
 * loop.
 */
const mostRounds = 20;

/** What an app has for periods, and nothing else: a run takes a second. */
class PeriodDevice {
  services = new Services();
  private users!: UserManager;
  /**
   * Belongs to the running app alone: each start makes a new one, so ending the old app doesn't
   * touch its successor.
   */
  private deadline = new Deadline(0);

  constructor(
    public device: TestDevice,
    private readonly address: string,
  ) {}

  /**
   * Looked up at each use, since start replaces the services and a kept reference would lead to
   * the app that was killed.
   */
  get sync() {
    return this.services.get(cycleSyncKey);
  }

  async start(): Promise<void> {
    this.deadline = new Deadline(0);
    const device = deadlyDevice(this.device, this.deadline);
    const { clock, preferences, databases } = device;
    const settings = new AppSettings(preferences, clock);
    const users = new UserManager({ device, address: this.address, settings, effects: noEffects });
    Object.assign(users.api, { throttle: new CloudRequestThrottle(clock, () => clock.instant) });
    const cycles = new CycleManager({ databases, clock, effects: noEffects });
    const sync = new CycleSync({ clock, settings, users, cycles });
    // Listens before users.load, so that a session change during loading already opens the right
    // account, or none if nobody is signed in.
    users.sessionChangeCount.listen(() => cycles.openAccount(users.currentUser?.id ?? null));
    this.users = users;
    this.services = new Services().provide(cycleManagerKey, cycles).provide(cycleSyncKey, sync);
    await users.load();
    await cycles.load();
    // Comes after cycles.load, so that revisions made by loading aren't reported to sync as new
    // changes.
    cycles.revision.listen(() => sync.recordsChanged());
  }

  async signIn(): Promise<void> {
    const [email, password] = anna;
    const { data } = await this.users.postJson('/user/login/email', { email, password: sentForm(password) });
    await this.users.applySignInResponse(data ?? {});
  }

  /** Kills the app between any two steps of what it does. */
  async kill(): Promise<void> {
    // The old app's deadline is set off before the device is reopened and a new app starts on it.
    // Nobody signs in again here, so the session has to come from what the device has kept.
    this.deadline.start(0);
    this.device = await this.device.reopen();
    await this.start();
  }

  async catchUp(): Promise<void> {
    const { clock } = this.device;
    // Moves the device's clock on while the sync runs; a wait on that clock would otherwise have
    // nothing to end it.
    const passing = setInterval(() => clock.advance(500), 1);
    await this.sync.syncCycleData();
    clearInterval(passing);
  }
}

/**
 * Two or more devices answer, note and delete at random, while answers get lost and apps are killed. Gives what is wrong in
 * the end, and what had been done.
 */
export async function syncPeriodsAtRandom(seed: number, steps = 40): Promise<readonly string[]> {
  const random = randomFrom(seed);
  const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
  await using service = await TestService.start();
  await service.signUp(...anna);
  const log: string[] = [];
  // On gentle runs nothing is removed, and each note must be there in the end.
  const isGentle = seed % 2 === 0;
  const noted: string[] = [];
  let isCalm = false;
  const devices: PeriodDevice[] = [];
  for (const name of seed % 3 === 0 ? ['a', 'b', 'c'] : ['a', 'b']) {
    const device = await createTestDevice({ service: service.address });
    const { http } = device;
    const send = http.send.bind(http);
    http.send = async request => {
      // At 0.05 the request never leaves, at 0.15 the service has handled it but the device sees
      // an error, and at 0.5 all goes well. In calm times the fate is 1, so nothing fails.
      const fate = isCalm ? 1 : random();
      if (fate < 0.1) throw new HttpError('unreachable', 'There is no network');
      const answer = await send(request);
      const text = await answer.text();
      log.push(`${name} ${request.url.replace(/.*\/1\.0/, '')} ${request.body ?? ''} -> ${text}`);
      if (fate < 0.2) throw new HttpError('closed', 'The answer got lost');
      return {
        status: answer.status,
        headers: answer.headers,
        body: answer.body,
        // Hands out the text that was already read for the log, so the body isn't read a second
        // time.
        text: async () => text,
        bytes: () => answer.bytes(),
      };
    };
    const started = new PeriodDevice(device, service.address);
    await started.start();
    // Signing in must succeed, or the device would have no account to sync; faults come back right
    // after it.
    isCalm = true;
    await started.signIn();
    isCalm = false;
    devices.push(started);
  }
  for (let step = 0; step < steps; step++) {
    const place = Math.floor(random() * devices.length);
    const device = devices[place] as PeriodDevice;
    const name = 'abc'[place];
    if (random() < 0.06) {
      log.push(`${name} is killed`);
      await device.kill();
    } else {
      // The dot closes the number: without it, a search for a1 would also find a10.
      const value = `${name}${step}.`;
      const changes = changesOfPeriods(device, value, pick);
      const change = pick(changes.filter(({ text }) => !isGentle || !removing.test(text)));
      log.push(`${name} ${change.text}`);
      await change.run();
      // Only a value that is visible after the change counts as noted, because some changes put no
      // note anywhere.
      if (periodsOn(device).join().includes(value)) noted.push(value);
    }
    device.device.clock.advance(pick(pauses));
    // Lets a random number of event loop turns pass, so that the next step can fall amid a sync:
    // 1.5 gives two turns, 0 gives none.
    for (let turn = random() * 30; turn > 0; turn--) await nextTurn();
  }
  isCalm = true;
  log.push('all is well');
  let shown: readonly string[] = [];
  for (let round = 0; round < mostRounds; round++) {
    for (const device of devices) await device.catchUp();
    // Sorted, so that a different order of the same periods isn't taken for a difference.
    shown = devices.map(device => periodsOn(device).toSorted().join('\n'));
    if (new Set(shown).size === 1) break;
  }
  for (const { device } of devices) await device.dispose();
  // Looking at the first device is enough: if the others differ from it, the run is wrong anyway.
  const lost = isGentle ? noted.filter(value => !shown[0]?.includes(value)) : [];
  const isWrong = new Set(shown).size > 1 || lost.length > 0;
  return isWrong ? [`seed ${seed}`, `lost: ${lost}`, shown.join('\n\n'), ...log] : [];
}
