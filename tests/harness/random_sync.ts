/*
 * Runs a random trial of syncing on three devices of one account and reports whatever is wrong
 * once the trouble is over. `work` picks a device for each step and lets `act` change something,
 * while the sets and maps of the trial record what was created, deleted and written.
 * `faultsAtTheEnd` then calms everything, lets the devices catch up and holds them against each
 * other and against these records. An expectation that a mishap has made uncertain must be dropped
 * from the records at once, or the trial would report a loss that is no mistake.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { type Http, HttpError, type HttpRequest } from '../../src/platform/http.ts';
import { deleteListAndMoveTodos } from '../../src/todos/lists/delete_todo_list.ts';
import { todoAccountStoreKey } from '../../src/todos/store/todo_account_store.ts';
import { inboxListId, TodoList } from '../../src/todos/store/todo_list.ts';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';
import { randomFrom } from './random.ts';
import type { RandomWork } from './random_work.ts';
import { randomWorks } from './random_works.ts';

const anna = ['anna@example.com', 'secret'] as const;
const fields = ['title', 'description', 'location', 'listId'] as const;
/**
 * Milliseconds on the manual clock of a device, not real waiting time.
 */
const pauses = [0, 20, 100, 1_000, 10_000];
/** How long the devices may take until all agree, in real milliseconds, after all is well again. */
const longestEnd = 90_000;

type Field = (typeof fields)[number];

interface TrialOptions {
  /** A name of `randomWorks`: most of what is done is about that, and a new device must get all of it in the end. */
  readonly about?: string | undefined;
  /** Whether the devices leave the account now and then, and return to it. */
  readonly signsOut?: boolean | undefined;
}

/**
 * Somebody works at random on three devices of one account, while answers get lost, apps are killed and one of them cannot
 * read some todos. Gives what is wrong in the end, and what had been done.
 */
export async function syncAtRandom(
  seed: number,
  steps = 80,
  { about, signsOut = false }: TrialOptions = {},
): Promise<readonly string[]> {
  await using trial = await SyncTrial.start(randomFrom(seed), about ? randomWorks[about] : undefined);
  trial.signsOut = signsOut;
  await trial.work(steps);
  const wrong = await trial.faultsAtTheEnd();
  return wrong.length > 0 ? [`seed ${seed}`, ...wrong, ...trial.log] : [];
}

class SyncTrial implements AsyncDisposable {
  readonly log: string[] = [];
  signsOut = false;
  private isCalm = false;
  /** What may come back older than it was. Both at once would lose the last copy of something. */
  private mishap: 'service' | 'store' | null = null;
  /**
   * Each entry puts the data of the service back to the moment when it was copied.
   */
  private readonly copies: (() => Promise<void>)[] = [];
  /**
   * Holds the values that must still be found at the end, unless they are in `deleted` as well.
   */
  private readonly created = new Set<string>();
  private readonly deleted = new Set<string>();
  private readonly sentWhole = new Set<string>();
  /** Who has written into a field of a todo, and what last, by todo and field. */
  private readonly written = new Map<string, Map<string, string>>();

  private constructor(
    private readonly random: () => number,
    private readonly service: TestService,
    private readonly devices: Map<string, CloudDevice>,
    private readonly extra: RandomWork | undefined,
  ) {}

  static async start(random: () => number, extra?: RandomWork): Promise<SyncTrial> {
    const service = await TestService.start();
    await service.signUp(...anna);
    const devices = new Map<string, CloudDevice>();
    for (const name of ['a', 'b', 'c']) {
      const device = await CloudDevice.start(service, { isPhone: name === 'b' });
      await device.signIn(...anna);
      devices.set(name, device);
    }
    const trial = new SyncTrial(random, service, devices, extra);
    // Drawn once, so a trial has only one kind of mishap from start to end, or none.
    trial.mishap = trial.pick(['service', 'store', null]);
    // The devices have signed in by now, so the setup itself is not disturbed.
    for (const [name, device] of devices) trial.spoil(name, device.device.http);
    const last = devices.get('c');
    if (last) last.check = id => trial.read(id);
    return trial;
  }

  async work(steps: number): Promise<void> {
    for (let step = 0; step < steps; step++) {
      const [name, device] = this.pick([...this.devices]);
      // The value joins device and step, as in a12. No step comes twice, so each value is unique
      // and can be searched for later.
      await this.act(name, device, `${name}${step}`);
      device.device.clock.advance(this.pick(pauses));
      // Gives running requests up to 30 turns of the event loop. With few turns the next step
      // meets them half done, which is wanted.
      for (let turn = this.random() * 30; turn > 0; turn--) await nextTurn();
    }
  }

  async faultsAtTheEnd(): Promise<readonly string[]> {
    // Must come first, as neither the new device nor the catching up should meet failures.
    this.isCalm = true;
    if (this.extra) await this.addDevice('new');
    const end = performance.now() + longestEnd;
    let faults: readonly string[] = [];
    // One pass may not be enough, because a device can send something that an earlier one in the
    // loop has yet to fetch. Faults count only if they are still there when the time is up.
    do {
      for (const device of this.devices.values()) {
        // A service that was put back may not know the latest sessions.
        const { currentUser, isSessionExpired } = device.users;
        if (!currentUser || isSessionExpired) await device.signIn(...anna);
        await device.catchUp();
      }
      faults = this.faults();
    } while (faults.length > 0 && performance.now() < end);
    return faults;
  }

  /** Adds a device that knows only what the service has. */
  private async addDevice(name: string): Promise<void> {
    const device = await CloudDevice.start(this.service);
    this.devices.set(name, device);
    // Somebody has tried the app on this device before.
    if (this.extra)
      for (const step of [1, 2, 3]) await this.doExtra(this.extra, name, device, `${name}${step}`);
    await device.signIn(...anna);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    // The devices go before the service that they talk to.
    for (const device of this.devices.values()) await device[Symbol.asyncDispose]();
    await this.service[Symbol.asyncDispose]();
  }

  private async act(name: string, device: CloudDevice, value: string): Promise<void> {
    // A device that has left its account could not give an earlier copy of the service what it took off.
    const isLossy = this.signsOut && this.mishap === 'service';
    // The chances apply one after another: 4 % for a mishap, then 8 % of the rest for signing in
    // or out, then 60 % of what remains for the extra work.
    if (this.mishap && !isLossy && this.random() < 0.04) {
      await (this.mishap === 'service' ? this.putServiceBack() : this.loseStore(name, device));
      return;
    }
    if (this.signsOut && this.random() < 0.08) {
      await this.signOutOrIn(name, device);
      return;
    }
    if (this.extra && this.random() < 0.6) {
      await this.doExtra(this.extra, name, device, value);
      return;
    }
    const { todos } = device;
    const lists = device.services.get(todoAccountStoreKey);
    const own = lists.allTodoLists.filter(({ isSystem }) => !isSystem);
    const todo = this.pick([...todos.todos, null]);
    const list = this.pick([...own, null]);
    const what = this.random();
    if (what < 0.2) {
      this.note(`${name} adds ${value}`);
      this.created.add(value);
      await todos.addTodo(new TodoItem({ id: value, title: value, listId: inboxListId }));
    } else if (what < 0.25) {
      this.note(`${name} adds the list ${value}`);
      await lists.addList(new TodoList({ id: value, name: value, color: 1 }));
    } else if (what < 0.6 && todo) {
      const field = this.pick(fields);
      const text = field === 'listId' ? (list?.id ?? inboxListId) : value;
      this.note(`${name} changes ${todo.id} ${field} to ${text}`);
      const key = `${todo.id} ${field}`;
      // Keeps one text per device: after a and b have both written the title of a12, its map has
      // two entries, and no single winner is expected.
      this.written.set(key, new Map(this.written.get(key)).set(name, text));
      await todos.updateTodo(todo.id, item => item.copyWith({ [field]: text }));
      // If the app is killed before the queue is stored, it does not know what the service had, and sends all as it is.
      if (this.random() < 0.5) await device.queue.persistQueue();
      else this.sentWhole.add(todo.id);
    } else if (what < 0.65 && list) {
      this.note(`${name} renames the list ${list.id} to ${value}`);
      await lists.saveLists([list], stored => stored.copyWith({ name: value }));
    } else if (what < 0.67 && list) {
      this.note(`${name} deletes the list ${list.id}`);
      this.deleted.add(list.id);
      await deleteListAndMoveTodos(device.services, list, { targetId: inboxListId });
    } else if (what < 0.72 && todo) {
      this.note(`${name} deletes ${todo.id}`);
      this.deleted.add(todo.id);
      await todos.deleteTodo(todo.id);
    } else if (what < 0.8) {
      this.note(`${name} is killed`);
      await device.kill();
    } else void device.engine.pullAll();
  }

  private async putServiceBack(): Promise<void> {
    // The first time there is no copy yet, so one is made whatever the random number is.
    const putBack = this.random() < 0.5 ? this.pick(this.copies) : undefined;
    if (putBack) {
      this.note('the service is put back to an earlier copy');
      await putBack();
    } else {
      this.note('the service is copied');
      this.copies.push(await this.service.copyData());
    }
  }

  private async loseStore(name: string, device: CloudDevice): Promise<void> {
    const file = this.pick(['todos.db', ...(this.extra?.files ?? [])]);
    this.note(`${name} loses ${file}`);
    // Nobody else had what was still to be sent.
    for (const { entityId } of device.queue.waiting) this.deleted.add(entityId);
    for (const { id, needsCloudSync } of device.todos.todos) if (needsCloudSync) this.deleted.add(id);
    await device.kill(({ databases }) => databases.remove(file));
  }

  private async signOutOrIn(name: string, device: CloudDevice): Promise<void> {
    if (!device.users.currentUser) {
      this.note(`${name} signs in`);
      await device.signIn(...anna);
    } else if (this.random() < 0.7) {
      this.note(`${name} signs out`);
      await device.users.signOut();
    } else {
      this.note(`${name} is killed while it signs out`);
      await device.killDuring(() => device.users.signOut(), Math.floor(this.random() * 20));
    }
  }

  private async doExtra(work: RandomWork, name: string, device: CloudDevice, value: string): Promise<void> {
    const change = this.pick(work.changes(device, value, choices => this.pick(choices)));
    this.note(`${name} ${change.text}`);
    if (change.created) this.created.add(change.created);
    // One value, several or none all become a flat list: a1 gives one entry, and nothing gives no
    // entry.
    for (const id of [change.deleted ?? []].flat()) this.deleted.add(id);
    await change.run();
    if (this.random() < 0.5) await device.queue.persistQueue();
    else if (change.todoId) this.sentWhole.add(change.todoId);
  }

  private faults(): readonly string[] {
    const devices = [...this.devices.values()];
    const extras = devices.map(one => this.extra?.shownOn(one) ?? []);
    // The extra lines are sorted, so devices that hold the same things in a different order count
    // as equal.
    const shown = devices.map((one, place) => [shownOn(one), ...(extras[place] ?? []).toSorted()].join('\n'));
    // The first device stands for all in the checks below. If another one has something else, the
    // comparison of `shown` reports it.
    const [device] = devices;
    const todos = new Map(device?.todos.todos.map(todo => [todo.id, todo]));
    const remoteIds = new Set([...todos.values()].map(({ remoteId }) => remoteId));
    const isThere = (id: string) => todos.has(id) || extras[0]?.some(text => text.includes(` ${id}: `));
    const lost = [...this.created].filter(id => !this.deleted.has(id) && !isThere(id));
    const changed = [...this.written].flatMap(([key, writers]) => {
      const [id = '', field] = key.split(' ');
      // With a single writer its last text must have survived. With several, any result is
      // accepted here, as long as the devices agree.
      const [value = '', ...others] = writers.values();
      const todo = todos.get(id);
      // The value counts too, because it can be the id of a deleted list.
      const isGone = [id, value].some(one => this.deleted.has(one));
      // A device that cannot read what others have changed sends the rest as it was.
      const isSure = !isGone && !this.sentWhole.has(id) && !isUnreadable(id);
      const isKept = others.length > 0 || todo?.[field as Field] === value;
      return isSure && !isKept ? `${key} is not ${value}` : [];
    });
    const unsent = devices.flatMap(({ queue, engine }) => [
      ...queue.waiting.map(({ key }) => `${key} is unsent`),
      ...(engine.pullNotice ? [engine.pullNotice] : []),
    ]);
    // True as soon as a copy was made, even if it has not been put back.
    const isPutBack = this.copies.length > 0;
    return [
      ...(new Set(shown).size > 1 ? [`They differ:\n${shown.join('\n\n')}`] : []),
      ...(remoteIds.size < todos.size ? ['Something is doubled'] : []),
      // A device that has signed out has nothing left to give back.
      ...(isPutBack && (this.signsOut || this.extra?.createsParts) ? [] : lost.map(id => `${id} is lost`)),
      ...changed,
      ...unsent,
    ];
  }

  private read(id: string): void {
    if (!this.isCalm && isUnreadable(id)) throw new Error(`${id} cannot be read here`);
  }

  /** Lets requests fail or lose their answers now and then. */
  private spoil(name: string, http: Http): void {
    const send = http.send.bind(http);
    http.send = async (request: HttpRequest) => {
      // Below 0.05 the request never leaves, from 0.05 to 0.2 the service handles it but the
      // device does not learn so, and above that it goes well. When calm, 1 rules out both.
      const fate = this.isCalm ? 1 : this.random();
      if (fate < 0.05) throw new HttpError('unreachable', 'There is no network');
      const answer = await send(request);
      // The body is read here for the log, so the answer handed on gives out the kept text instead
      // of reading it again.
      const text = await answer.text();
      const isLost = fate < 0.2;
      this.note(`${name} ${sketch(request)} -> ${text.slice(0, 300)}${isLost ? ' LOST' : ''}`);
      if (isLost) throw new HttpError('closed', 'The answer got lost');
      const { status, headers, body } = answer;
      return { status, headers, body, text: async () => text, bytes: () => answer.bytes() };
    };
  }

  private note(line: string): void {
    // Once calm, only lines about the device `new` are added, so the endless catching up does not
    // bury what led to a fault.
    if (!this.isCalm || line.startsWith('new ')) this.log.push(line);
  }

  private pick<T>(choices: readonly T[]): T {
    // An empty list gives undefined in spite of the type. `putServiceBack` relies on this when
    // there are no copies.
    return choices[Math.floor(this.random() * choices.length)] as T;
  }
}

/**
 * Goes by the last digit of the step, so a3, b13 and c23 are hit: one step in ten.
 */
function isUnreadable(id: string): boolean {
  return id.endsWith('3');
}

function shownOn({ todos, services }: CloudDevice): string {
  const lists = services.get(todoAccountStoreKey);
  const rows = todos.todos.map(todo => {
    const list = lists.findTodoList(todo.listId)?.name ?? 'no list';
    return [todo.id, todo.remoteId, todo.title, todo.description, todo.location, list].join('|');
  });
  return [...rows, ...lists.allTodoLists.map(({ id, name }) => `${id}: ${name}`)].sort().join('\n');
}

function sketch({ url, body }: HttpRequest): string {
  // Only bodies that begin with a data field are parsed. For any other request the log shows the
  // address alone.
  const sent = typeof body === 'string' && body.startsWith('{"data"') ? JSON.parse(body).data : [];
  const items = sent.map(({ id, client_id: name, is_delete: gone, data }: Record<string, string>) => {
    // Each row carries its fields as JSON text inside the JSON body, hence the second parse. A row
    // without them is read as an empty object.
    const { content, desc, ext_data: more } = JSON.parse(data || '{}');
    return `${name}=${id}${gone ? ' deleted' : ''} ${content} ${desc} ${more?.location} ${more?.listId}`;
  });
  return `${url.replace(/.*\/1\.0/, '').slice(0, 200)} ${items.join('; ')}`;
}
