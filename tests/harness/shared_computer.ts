import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { durationOf } from '../../src/base/time/duration.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { HttpError, type HttpRequest } from '../../src/platform/http.ts';
import { notificationManagerKey } from '../../src/reminders/plan/notification_manager.ts';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';
import { randomFrom } from './random.ts';
import { stays } from './random_calendars.ts';
import type { RandomChange, RandomWork } from './random_work.ts';
import { randomWorks } from './random_works.ts';
import { shownData } from './shown_data.ts';

const people = ['anna', 'ben', 'cora'];
/** How long it may take until nothing is wrong, in real milliseconds, after all is well again. */
const longestEnd = 60_000;
/** Preferences that hold nothing but ids. Only in these runs do ids tell who has made something. */
const onlyIds = /"(course_last_selected_timetable_uuid|reminder_window_accepted_\d+)": *"([^"\\]|\\.)*"/g;
const reminders = [
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', durationOf({ minutes: 5 })) }),
];

/** Works on todos and events, as everybody does most. */
const dailyWork: RandomWork = {
  changes({ services, todos, device }, value, pick) {
    const events = services.get(eventManagerKey);
    const start = device.clock.now.addDays(2);
    const [todo, event] = [pick(todos.todos), pick(events.events)];
    return [
      {
        text: `adds the todo ${value}`,
        run: () => todos.addTodo(new TodoItem({ id: value, title: value, start, end: start, reminders })),
        created: value,
      },
      {
        text: `adds the event ${value}`,
        run: () =>
          events.addEvent(
            new CalendarEvent({ id: value, title: value, start, end: start, reminders, location: stays }),
          ),
        created: value,
      },
      ...(todo
        ? [
            {
              text: `changes ${todo.id}`,
              run: () => todos.updateTodo(todo.id, item => item.copyWith({ location: value })),
            },
            { text: `deletes ${todo.id}`, run: () => todos.deleteTodo(todo.id), deleted: todo.id },
          ]
        : []),
      ...(event
        ? [{ text: `deletes ${event.id}`, run: () => events.deleteEvent(event.id), deleted: event.id }]
        : []),
    ];
  },
  shownOn: ({ todos, services }) => [
    ...todos.todos.map(({ id, title, location }) => `todo ${id}: ${title} ${location}`),
    ...services.get(eventManagerKey).events.map(({ id, title }) => `event ${id}: ${title}`),
  ],
};
const works: readonly RandomWork[] = [dailyWork, dailyWork, ...Object.values(randomWorks)];

/**
 * Some people take turns at one computer, each with an account and a phone of their own, while the service is away now and
 * then, sessions end and the app is killed. Gives what of somebody was met by another one, and what was lost in the end.
 */
export async function shareAtRandom(seed: number, turns = 8): Promise<readonly string[]> {
  await using trial = await SharedComputer.start(randomFrom(seed));
  const wrong: string[] = [];
  for (let turn = 0; turn < turns && wrong.length === 0; turn++) wrong.push(...(await trial.takeTurn(turn)));
  if (wrong.length === 0) wrong.push(...(await trial.faultsAtTheEnd()));
  return wrong.length > 0 ? [`seed ${seed}`, ...wrong, ...trial.log] : [];
}

class SharedComputer implements AsyncDisposable {
  readonly log: string[] = [];
  private isAway = false;
  private readonly created = new Map<string, Set<string>>();
  private readonly deleted = new Set<string>();

  private constructor(
    private readonly random: () => number,
    private readonly service: TestService,
    private readonly computer: CloudDevice,
    private readonly phones: ReadonlyMap<string, CloudDevice>,
  ) {}

  static async start(random: () => number): Promise<SharedComputer> {
    const service = await TestService.start();
    const phones = new Map<string, CloudDevice>();
    for (const name of people.slice(0, random() < 0.7 ? 2 : 3)) {
      await service.signUp(...accountOf(name));
      const phone = await CloudDevice.start(service);
      await phone.signIn(...accountOf(name));
      phones.set(name, phone);
    }
    const computer = await CloudDevice.start(service, { isPhone: random() < 0.3 });
    const trial = new SharedComputer(random, service, computer, phones);
    const { http } = computer.device;
    const send = http.send.bind(http);
    http.send = async (request: HttpRequest) => {
      if (trial.isAway) throw new HttpError('unreachable', 'There is no network');
      return send(request);
    };
    return trial;
  }

  async takeTurn(turn: number): Promise<readonly string[]> {
    const name = this.pick([...this.phones.keys()]);
    const { computer } = this;
    if (!computer.users.currentUser && this.random() < 0.3) {
      // What is made without an account goes to whoever signs in next.
      for (let step = 0; step < 2; step++) await this.work(name, computer, `nobody${turn}x${step}`);
    }
    await this.letSomebodyIn(name);
    const met = [...(await this.foreignTexts(name))];
    if (this.random() < 0.6) this.isAway = true;
    this.note(`${name} works${this.isAway ? ' without the service' : ''}`);
    for (let step = 0; step < 5; step++) await this.work(name, computer, `${name}${turn}x${step}`);
    const phone = this.phones.get(name);
    if (phone && this.random() < 0.5) {
      this.note('meanwhile on the phone:');
      await phone.catchUp();
      await this.work(name, phone, `${name}${turn}p`);
      await phone.catchUp();
    }
    if (this.random() < 0.3) await computer.catchUp();
    await this.leave(name);
    return [...met, ...(computer.users.currentUser ? [] : await this.foreignTexts(null))];
  }

  async faultsAtTheEnd(): Promise<readonly string[]> {
    const wrong: string[] = [];
    for (const [name, phone] of this.phones) {
      await this.letSomebodyIn(name);
      const end = performance.now() + longestEnd;
      let faults: readonly string[] = [];
      do {
        for (const device of [this.computer, phone]) await device.catchUp();
        faults = this.faultsOf(name, phone);
      } while (faults.length > 0 && performance.now() < end);
      wrong.push(...faults, ...(await this.foreignTexts(name)));
    }
    return wrong;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    for (const device of [this.computer, ...this.phones.values()]) await device[Symbol.asyncDispose]();
    await this.service[Symbol.asyncDispose]();
  }

  private async letSomebodyIn(name: string): Promise<void> {
    this.isAway = false;
    const isIn = ({ users }: CloudDevice) =>
      users.hasUsableCloudSession && users.currentUser?.email.startsWith(name);
    if (isIn(this.computer)) return;
    this.note(`${name} signs in`);
    if (this.computer.users.isSignedIn) await this.computer.users.signOut();
    if (this.random() < 0.4) {
      this.note('and is killed meanwhile');
      await this.computer.killDuring(
        () => this.computer.signIn(...accountOf(name)),
        Math.floor(this.random() * 60),
      );
    }
    if (isIn(this.computer)) return;
    const { ok, message } = await this.computer.signIn(...accountOf(name));
    if (!ok) throw new Error(`${name} cannot sign in: ${message}`);
  }

  private async leave(name: string): Promise<void> {
    const { computer } = this;
    const way = this.random();
    if (way < 0.4) {
      this.note(`${name} signs out`);
      await computer.users.signOut();
    } else if (way < 0.7) {
      this.note(`${name} is killed while signing out`);
      await computer.killDuring(() => computer.users.signOut(), Math.floor(this.random() * 60));
    } else if (way < 0.9) {
      this.note(`the session of ${name} ends`);
      computer.users.markSessionExpired();
    } else this.note(`${name} just goes`);
    if (this.random() < 0.2) await computer.kill();
  }

  private async work(name: string, device: CloudDevice, value: string): Promise<void> {
    const pick = <T>(choices: readonly T[]) => this.pick(choices);
    const changes = this.pick(works).changes(device, value, pick);
    // Moves of events are left out: nobody can take a birthday out of its calendar.
    const change: RandomChange = this.pick(changes.filter(({ text }) => !text.startsWith('moves the event')));
    this.note(`${name} ${change.text}`);
    if (change.created) this.created.set(name, new Set([...(this.created.get(name) ?? []), change.created]));
    for (const id of [change.deleted ?? []].flat()) this.deleted.add(id);
    await change.run();
    if (this.random() < 0.5) await device.queue.persistQueue();
    device.device.clock.advance(this.pick([0, 20, 1_000, 10_000]));
    for (let turn = this.random() * 10; turn > 0; turn--) await nextTurn();
  }

  /** What of others is met, and where: on the screen, in what rings, and in the files but for those that rest. */
  private async foreignTexts(name: string | null): Promise<readonly string[]> {
    const { device, services } = this.computer;
    const others = [...this.phones.keys()].filter(other => other !== name);
    await services.get(notificationManagerKey).rebuildLocalReminders();
    const places = new Map([['the screen', shownData(services)]]);
    places.set('the reminders', JSON.stringify(await device.reminders.readPlan()));
    for (const file of await readdir(device.dataFolder, { recursive: true })) {
      if (!/\.(db|db-wal|json)$/.test(file) || /^(resting|cycle)\.db/.test(file)) continue;
      const text = await readFile(join(device.dataFolder, file), 'latin1');
      places.set(file, text.replace(onlyIds, ''));
    }
    return [...places].flatMap(([place, text]) =>
      others.flatMap(other => {
        const found = new RegExp(`.{0,80}${other}\\d+[xp]\\d*`).exec(text);
        return found ? [`${name ?? 'nobody'} meets ${found[0]} in ${place}`] : [];
      }),
    );
  }

  private faultsOf(name: string, phone: CloudDevice): readonly string[] {
    const [here, there] = [this.computer, phone].map(device =>
      [...new Set(works)].flatMap(work => work.shownOn(device)).sort(),
    );
    const lost = [...(this.created.get(name) ?? [])].filter(
      id => !this.deleted.has(id) && !here?.some(line => line.includes(` ${id}: `)),
    );
    const { queue } = this.computer;
    return [
      ...(here?.join('\n') === there?.join('\n')
        ? []
        : [`${name}: they differ:\n${here?.join('\n')}\n\n${there?.join('\n')}`]),
      ...lost.map(id => `${name} has lost ${id}`),
      ...queue.waiting.map(({ key }) => `${name}: ${key} is unsent`),
    ];
  }

  private note(line: string): void {
    this.log.push(line);
  }

  private pick<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.random() * choices.length)] as T;
  }
}

function accountOf(name: string): readonly [string, string] {
  return [`${name}@example.com`, 'secret'];
}
