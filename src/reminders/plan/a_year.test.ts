/*
 * Plays a year on a simulated machine and compares what it told with what a plain calculation
 * expects. Each item is kept in two shapes: firingsOf works out the due times from one, and the
 * app's ItemReminders, NotificationManager and HostReminders work from the other. Time passes in
 * random steps, with sleeps, restarts and flights between zones; after each the machine settles,
 * some items are edited, and it settles again. The random numbers start from a fixed seed, so each
 * run is the same.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostReminders } from '../../../device/reminders/host_reminders.ts';
import { noNotes } from '../../../device/reminders/reminder_notes.ts';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { SingleWindow, TestRinger } from '../../../host/testing/stand_ins.ts';
import { noEffects } from '../../app_state/effects.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { allAbilities } from '../../platform/device.ts';
import { firingsOf, type PlainItem, toAgendaItem } from './fixtures/plain_items.ts';
import { ItemReminders } from './item_reminders.ts';
import { NotificationManager } from './notification_manager.ts';

const minuteMs = 60_000;
const dayMs = 1440 * minuteMs;
const zones = ['Asia/Shanghai', 'Asia/Tokyo', 'Europe/Berlin', 'America/New_York'].flatMap(
  name => findZone(name) ?? [],
);

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/** The machine, with the app on it, and a list of all that it should tell and has told. */
class Machine {
  /**
   * Holds the same items as `items` below; `change` is the one place that writes both, or the
   * expectation would drift from what the app sees.
   */
  readonly plain = new Map<string, PlainItem>();
  readonly expected: string[] = [];
  readonly told: string[] = [];
  /** Those of them that a machine which was awake told too late. */
  readonly late: string[] = [];
  now = DateTime.utc(2026, 1, 1).instant;

  private readonly items = new Map<string, AgendaItem>();
  /**
   * Names of firings that are already in `expected`, so that none is expected twice, for instance
   * when a flight west brings its hour round again.
   */
  private readonly expectedNames = new Set<string>();
  private isAwake = false;
  /**
   * Outlives the device: each new HostReminders reads here what the one before it wrote.
   */
  private notes = noNotes;
  private clock = new ManualClock(this.now);
  private device: HostReminders | null = null;
  private window: { clock: ManualClock; zoneChanges: ChangeNotifier; manager: NotificationManager } | null =
    null;

  change(id: string, item: PlainItem | null): void {
    if (item) this.plain.set(id, item);
    else this.plain.delete(id);
    if (item) this.items.set(id, toAgendaItem(item));
    else this.items.delete(id);
  }

  async start(): Promise<void> {
    await this.device?.stop();
    this.clock = new ManualClock(this.now);
    const device = await HostReminders.start({
      clock: this.clock,
      storage: {
        read: async () => this.notes,
        write: async notes => {
          this.notes = notes;
        },
      },
      ringer: new TestRinger(),
      zone: deviceTimeZone,
    });
    this.device = device;
    // Empty after each start, so whatever the device lists at that point counts as newly told.
    let known = new Set<string>();
    const note = () => {
      for (const { reminder, state } of device.told.value) {
        if (known.has(reminder.id)) continue;
        const { time, reading, payload } = reminder;
        // A reminder with a reading is due when the clock of the present zone shows it, so its
        // instant is worked out from the zone at the time of telling.
        const due = reading === null ? time : deviceTimeZone().instantOfReading(reading);
        // The same form as in `expect`, instant and item id, since the two lists are compared as
        // text.
        const one = `${due} ${payload.split('__')[0]}`;
        this.told.push(one);
        // While awake, a reminder has to be ringing and the clock must not be past its due time.
        // After a sleep neither is asked.
        if (this.isAwake && (state !== 'ringing' || this.clock.instant > due)) this.late.push(one);
      }
      // Replaced, not extended: an id that goes away and comes back counts as told again and shows
      // up as a surplus.
      known = new Set(device.told.value.map(({ reminder }) => reminder.id));
    };
    // Called once by hand, for what was told during the start, before anybody listened.
    note();
    device.told.listen(note);
    this.openWindow(device);
  }

  closeWindow(): void {
    // Nobody advances the clock of this window any more, so its timers stand still. The device
    // goes on with the plan it holds.
    this.window = null;
  }

  openWindow(reminders = this.device): void {
    if (!reminders) return;
    const clock = new ManualClock(this.now);
    const zoneChanges = new ChangeNotifier();
    const manager = new NotificationManager({
      device: { reminders, clock, windows: new SingleWindow(), abilities: allAbilities },
      settings: {
        enableAppNotifications: true,
        continuousReminders: false,
        reminderMode: 'notification',
        settingsChanges: new ChangeNotifier(),
        async saveAllSettings() {},
      },
      sounds: { prepareReminderSound: async () => null },
      effects: noEffects,
      otherChanges: [zoneChanges],
    });
    manager.addSource(
      new ItemReminders({
        kind: 'item',
        // Read anew for each plan, so edits need no other notice than the rebuild in `settle`.
        items: () => [...this.items.values()],
        async whenLoaded() {},
        calendars: { findCalendarCategory: () => null },
        expander: new RecurrenceExpander(new StatutoryDayTable()),
        clock,
        settings: { allDayReminderHour: 9 },
      }),
    );
    manager.init();
    this.window = { clock, zoneChanges, manager };
  }

  /** The device holds what is stored now, and the user has seen what it told. */
  async settle(): Promise<void> {
    await this.window?.manager.rebuildLocalReminders();
    await this.device?.settle(this.device.told.value.map(({ reminder }) => reminder.id));
  }

  /** Asleep or off, no timer runs. */
  pass(milliseconds: number, { isAwake = true } = {}): void {
    const until = this.now + milliseconds;
    this.isAwake = isAwake;
    // Expected even when asleep, though not played through. Because expectations arise only as
    // time passes over them, a later edit can't make them wrong.
    for (const due of this.expect(this.now, until)) {
      if (!isAwake) break;
      // The device looks every 15 seconds, which would take a while to play through.
      this.clock.instant = Math.max(this.clock.instant, due - 20_000);
      // Ends exactly at the due time: for 09:00:00 the clock jumps to 08:59:40 and runs 20
      // seconds, long enough for at least one look.
      this.clock.advance(due - this.clock.instant);
    }
    this.isAwake = false;
    this.now = until;
    // Jumps without running timers, over the rest of the time or over the whole sleep.
    this.clock.instant = until;
    this.window?.clock.advance(milliseconds);
    // The clock of the window misses the 15 seconds that a flight takes, so advancing alone would
    // leave it behind.
    if (this.window) this.window.clock.instant = until;
  }

  /**
   * Moves the device to the next zone of the list, from the last to the first. From New York at
   * 10:00 in January to Shanghai, where it is 23:00, an item for 20:00 without a zone was still
   * ahead and is now three hours past. Such firings, and no older ones, are expected at once.
   */
  fly(): void {
    const ahead = new Set(this.firings(this.now, this.now + 2 * dayMs).map(({ name }) => name));
    setDeviceTimeZone(zones[(zones.indexOf(deviceTimeZone()) + 1) % zones.length] ?? deviceTimeZone());
    // What was still to come, and has passed there, is due now.
    this.expect(this.now - 2 * dayMs, this.now, ahead);
    // One look of the device, in which it has to notice the new zone.
    this.clock.advance(15_000);
    this.now = this.clock.instant;
    this.window?.zoneChanges.notify();
  }

  private firings(after: number, until: number) {
    return [...this.plain.values()].flatMap(item => firingsOf(item, after, until, deviceTimeZone()));
  }

  private expect(after: number, until: number, among?: ReadonlySet<string>): number[] {
    // Without `among` the second test gives undefined, which lets each firing through.
    const firings = this.firings(after, until).filter(
      ({ name }) => !this.expectedNames.has(name) && among?.has(name) !== false,
    );
    for (const { name, itemId, due } of firings) {
      this.expectedNames.add(name);
      this.expected.push(`${due} ${itemId}`);
    }
    // In ascending order, as `pass` moves the clock only forwards from one to the next.
    return firings.map(({ due }) => due).sort((a, b) => a - b);
  }
}

test('in a year of edits, restarts, sleeps and flights each reminder is told once, at its time', async () => {
  let seed = 7;
  const below = (limit: number) => {
    // The modulus is prime and the seed not zero, so it never becomes zero; the product stays far
    // below the largest exact integer. The first draw turns 7 into 337897, and with four zones the
    // remainder 1 picks Asia/Tokyo.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  const pick = <T>(values: readonly T[]): T => values[below(values.length)] as T;
  const machine = new Machine();
  const today = () => Math.floor(machine.now / dayMs);
  const add = (id: string) => {
    // Null stands for a whole day, which also gets no zone and leads of its own.
    const minute = pick([null, 9 * 60, 14 * 60 + 30, 20 * 60]);
    machine.change(id, {
      id,
      isTodo: below(2) === 0,
      firstDay: today() + below(400),
      minute,
      zone: minute === null ? null : pick([null, ...zones]),
      every: pick([0, 0, 0, 0, 7, 30, 365]),
      leads: minute === null ? pick([[-540], [900, 30 * 1440 - 540]]) : pick([[0], [10], [5, 10], [600]]),
      excludedDays: [],
      isDone: false,
    });
  };
  const edit = () => {
    const item = pick([...machine.plain.values()]);
    const { id, firstDay, every, excludedDays } = item;
    // For a series under way, its next day after today: begun on day 100, every 7 days, with today
    // 115, that is 100 + 3 * 7 = 121.
    const next = every === 0 ? firstDay : firstDay + Math.ceil((today() + 1 - firstDay) / every) * every;
    // Only the chosen function runs. Additions at the same instant share an id, so a later one
    // replaces the earlier.
    pick([
      () => add(`new${machine.now}`),
      () => machine.change(id, null),
      () => machine.change(id, { ...item, firstDay: today() + below(60) }),
      () => machine.change(id, { ...item, isDone: item.isTodo }),
      () => machine.change(id, { ...item, excludedDays: [...excludedDays, next] }),
    ])();
  };

  setDeviceTimeZone(pick(zones));
  for (let number = 0; number < 300; number++) add(`${number}`);
  await machine.start();
  await machine.settle();
  const end = machine.now + 365 * dayMs;
  while (machine.now < end) {
    // Less than 36 hours. A flight looks two days to either side, which covers the difference
    // between zones.
    const time = below(36 * 60) * minuteMs;
    const kind = below(20);
    if (kind === 0) {
      machine.pass(time, { isAwake: false });
    } else if (kind === 1) {
      machine.closeWindow();
      machine.pass(time, { isAwake: false });
      await machine.start();
    } else if (kind === 2) {
      // No window is open during the flight, so the device must cope with the new zone from its
      // stored plan alone.
      machine.closeWindow();
      machine.pass(time);
      machine.fly();
      machine.pass(time);
      machine.openWindow();
    } else {
      machine.pass(time);
      if (kind === 3) machine.fly();
    }
    await machine.settle();
    for (let edits = below(6); edits > 0; edits--) edit();
    // Again after the edits, so that the device holds the changed plan before time goes on.
    await machine.settle();
  }

  const { expected, told, late } = machine;
  // Guards against a run in which hardly anything rings, which would pass the comparison below
  // without proving much.
  expect(told.length).toBeGreaterThan(1000);
  // The first two lists can't show a reminder that was told twice, as its text is in both; the
  // count can.
  expect({
    missing: expected.filter(one => !told.includes(one)),
    surplus: told.filter(one => !expected.includes(one)),
    late,
    count: told.length,
  }).toEqual({ missing: [], surplus: [], late: [], count: expected.length });
});
