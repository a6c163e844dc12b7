import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { FaultName, FaultOptions } from '../../service/faults/faults.ts';
import { CloudDevice } from '../../tests/harness/cloud_device.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { TodoItem } from '../events/model/todo_item.ts';

const anna = ['anna@example.com', 'secret'] as const;

let service: TestService;
let a: CloudDevice;
let b: CloudDevice;

beforeEach(() => {
  // The faults make the engine report failed pulls on the console, which is expected here.
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
beforeAll(async () => {
  service = await TestService.start();
  await service.signUp(...anna);
  [a, b] = await Promise.all([CloudDevice.start(service), CloudDevice.start(service)]);
  // Periods are fetched by themselves, and would meet faults that are meant for the rest.
  for (const { services } of [a, b]) services.get(appSettingsKey).setSyncScopeEnabled('cycle', false);
  await Promise.all([a.signIn(...anna), b.signIn(...anna)]);
});
afterAll(async () => {
  // One after another, with the service last, so that no device is left running without it.
  for (const one of [a, b, service]) await one[Symbol.asyncDispose]();
});

const titles = ({ todos }: CloudDevice) => todos.todos.map(({ title }) => title).sort();
const add = ({ todos }: CloudDevice, ...names: string[]) =>
  todos.change(edit => {
    // The id comes from the first title and stays: 'coffee' is 'coffee id', also once it is called
    // 'espresso'. `rename` therefore takes the first name, not the present one.
    for (const name of names) edit.addTodo(new TodoItem({ id: `${name} id`, title: name }));
  });
const rename = ({ todos }: CloudDevice, name: string, title: string) =>
  todos.updateTodo(`${name} id`, todo => todo.copyWith({ title }));

/** Lets both devices sync until they have the same and nothing waits. */
async function settle() {
  // One round is not enough: a syncs before b, so what b sends in the first round can reach a only
  // in the second.
  for (let round = 0; round < 6; round++) for (const device of [a, b]) await device.catchUp();
  const unsent = [a, b].flatMap(({ todos }) => todos.todos.filter(({ needsCloudSync }) => needsCloudSync));
  expect(unsent.map(({ title }) => title)).toEqual([]);
  expect(titles(a)).toEqual(titles(b));
}

const push = { path: '/sync/push', times: 1 };
const pull = { path: '/sync/batch_pull', times: 1 };
/** What goes wrong once, and what the user reads meanwhile. */
const faults: readonly [FaultName, FaultOptions, string?][] = [
  ['lost', push],
  ['unreachable', push],
  ['garbled', push],
  ['late', { ...push, seconds: 0.1 }],
  ['reordered', push],
  ['refused', { ...push, status: 500 }],
  ['refused', { ...push, errcode: -20 }],
  ['pull_first', { times: 3 }],
  ['bad_ack', push],
  ['bad_ack', { ...push, way: 'wrong' }],
  ['bad_ack', { ...push, way: 'repeated' }],
  ['bad_ack', { ...push, way: 'swapped' }],
  ['cursor_back', push],
  ['loose', push],
  ['lost', pull, '网络连接失败，请检查网络后自动重试'],
  ['garbled', pull, '服务器内部错误，请稍后再试'],
  ['cursor_back', pull, '云同步响应缺少或包含无效的'],
  ['loose', pull],
  ['old_service', pull],
  ['bad_row', pull, '部分待办暂未处理，原始数据已保留，下次同步重新检查'],
];

test.each(faults)(
  'both have the same in the end, and each todo once: %s %o',
  async (name, options, notice = '') => {
    const [kept, deleted] = [crypto.randomUUID(), crypto.randomUUID()];
    const isPull = options.path === pull.path;
    // Nobody knows which answer would be right for a new todo.
    const isLater = isPull || options.way === 'wrong';
    const strike = () => service.fault(name, options);
    let end = isLater ? null : strike();
    await add(a, kept, deleted);
    await a.catchUp();
    // Does nothing where the fault has begun already, so none is set twice.
    end ??= strike();
    // `pullAll` does not throw when fetching fails; what went wrong shows only in `pullNotice`.
    if (isPull) await b.engine.pullAll();
    expect(b.engine.pullNotice ?? '').toContain(notice);
    await rename(a, kept, `${kept} anew`);
    await a.todos.deleteTodo(`${deleted} id`);
    await a.catchUp();
    end();
    await settle();
    expect(titles(b).filter(title => [kept, deleted].some(id => title.startsWith(id)))).toEqual([
      `${kept} anew`,
    ]);
  },
);

test('two devices that have changed different things of a todo both keep their change', async () => {
  await add(a, 'ticket');
  await settle();
  await Promise.all([
    a.todos.updateTodo('ticket id', todo => todo.copyWith({ title: 'two tickets' })),
    b.todos.updateTodo('ticket id', todo => todo.copyWith({ location: 'station', star: true })),
  ]);
  await settle();
  for (const { todos } of [a, b]) {
    expect(todos.getTodo('ticket id')).toMatchObject({
      title: 'two tickets',
      location: 'station',
      star: true,
    });
  }
});

test('a new todo without an answer goes again with the very same text, then as it is by now', async () => {
  const { requests } = a.device.http;
  // Reads the recorded requests anew at each call. The body of a push holds a list under `data`,
  // and each entry has JSON text of its own under `data`.
  const sent = () =>
    requests
      .flatMap(({ url, body }) => (url.includes('/sync/push') ? JSON.parse(`${body}`).data : []))
      .filter(({ client_id: name }) => name === 'new id');
  const end = service.fault('lost', { path: push.path });
  await add(a, 'new');
  await a.queue.persistAndProcess();
  // The first creation must have left before the rename, or it would already say 'newer' and the
  // comparison below would prove nothing.
  await expect.poll(() => sent().length).toBeGreaterThan(0);
  await rename(a, 'new', 'newer');
  end();
  await settle();
  // An entry with id 0 is still a creation: the device has not been told the service's id.
  const creations = sent().filter(({ id }) => id === 0);
  expect(creations.length).toBeGreaterThan(1);
  expect(new Set(creations.map(({ data }) => data)).size).toBe(1);
  expect(JSON.parse(sent().at(-1).data)).toMatchObject({ content: 'newer' });
  expect(titles(b)).toContain('newer');
});

/** Renames a todo twice. The first request is given up, and arrives after the second. */
async function renameWithDelay(name: string, title: string, laterTitle: string) {
  const { http, clock } = a.device;
  const send = http.send.bind(http);
  const held = new Promise<() => Promise<unknown>>(resolve => {
    http.send = request => {
      if (!request.url.includes('/sync/push')) return send(request);
      // Only the first push is held back. Pulls and later pushes go through as usual.
      http.send = send;
      // Without the signal, giving up the request cannot also cancel its late delivery.
      const { signal, ...late } = request;
      resolve(() => send(late));
      return new Promise(() => {});
    };
  });
  await rename(a, name, title);
  // Not awaited: the held request gets no answer, so the queue can go on only after the clock has
  // moved.
  void a.queue.persistAndProcess();
  const arrive = await held;
  clock.advance(30_000);
  await rename(a, name, laterTitle);
  await settle();
  await arrive();
  // Settles again, so that whatever the late request did at the service would reach both devices.
  await settle();
}

test('a change that was given up and arrives after the next one does not take that back', async () => {
  await add(a, 'bread');
  await settle();
  await renameWithDelay('bread', 'rolls', 'croissants');
  // Looking at one device is enough, since `settle` has compared the two.
  expect(titles(a)).toContain('croissants');
});

test('a device whose clock was set back goes on sending, and still in order', async () => {
  await add(a, 'coffee');
  await settle();
  // These are 10 hours in milliseconds. By its own clock, a's next change is older than what it
  // has already sent.
  a.device.clock.instant -= 36_000_000;
  await a.kill();
  await rename(a, 'coffee', 'espresso');
  await settle();
  expect(titles(b)).toContain('espresso');
  await renameWithDelay('coffee', 'mocha', 'latte');
  expect(titles(b)).toContain('latte');
});

test('what was changed back stays so, though the first change has arrived without an answer', async () => {
  await add(a, 'tea');
  await settle();
  service.fault('lost', push);
  await rename(a, 'tea', 'coffee');
  await a.queue.persistAndProcess();
  await a.queue.whenQuiet();
  await rename(a, 'tea', 'tea');
  await a.engine.pullAll();
  await settle();
  expect(titles(b)).toContain('tea');
});

test('what was changed after the session had ended waits without an error, and goes with the next one', async () => {
  service.fault('session_ended', push);
  await add(a, 'offline');
  await a.catchUp();
  expect(a.queue.waiting).toMatchObject([{ entityId: 'offline id', errorMessage: null, firstCreate: null }]);
  await a.signIn(...anna);
  await settle();
  expect(titles(b)).toContain('offline');
});

test('a service that wants to be left alone is, without keeping anything from coming', async () => {
  await add(b, 'news');
  await b.catchUp();
  service.fault('refused', { ...push, status: 503, retryAfter: 180 });
  await add(a, 'patience');
  await a.queue.persistAndProcess();
  const secondsLeft = () => {
    const [entry] = a.queue.waiting;
    return ((entry?.nextRetryTime?.instant ?? 0) - a.device.clock.instant) / 1000;
  };
  await expect.poll(secondsLeft).toBe(180);
  // The user presses 立即更新.
  a.queue.retryFailedTasks();
  // A pull waits until the queue is quiet. An entry that waits for its time must not count as
  // being sent, or 'news' would not come.
  await a.engine.pullAll();
  expect([titles(a).includes('news'), secondsLeft()]).toEqual([true, 180]);
  await settle();
  expect(titles(b)).toContain('patience');
});

test('what cannot be read here holds up nothing else, and comes when it can be', async () => {
  const names = ['x1', 'x2', 'x3'];
  b.check = clientId => {
    if (clientId === 'x2 id') throw new Error('x2 is not readable');
  };
  await add(a, ...names);
  await a.catchUp();
  await add(b, 'x4');
  await b.catchUp();
  await a.catchUp();
  const isNew = (title: string) => title.startsWith('x');
  expect([titles(a).filter(isNew), titles(b).filter(isNew)]).toEqual([
    ['x1', 'x2', 'x3', 'x4'],
    ['x1', 'x3', 'x4'],
  ]);
  expect(b.engine.pullNotice).toBe('部分待办暂未处理，原始数据已保留，下次同步重新检查：x2 is not readable');
  // The row becomes readable only after the restart, so 'x2' arrives only if the failed row has
  // outlasted the running app.
  await b.kill();
  b.check = () => {};
  await settle();
  expect(b.engine.pullNotice).toBeNull();
});

test('a row that the store refuses does not keep out the others', async () => {
  const todos = b.engine.kindOf('todo');
  if (!todos) throw new Error();
  b.engine.addKind({
    ...todos,
    change: work =>
      todos.change(edit => {
        const put = vi.fn(edit.put);
        work({ ...edit, put });
        // Thrown inside the change, so nothing of a change that holds 'odd' is stored. 'r1' and
        // 'r2' can come only through a change without it.
        if (put.mock.calls.some(([todo]) => Reflect.get(todo, 'title') === 'odd')) throw new Error('odd');
      }),
  });
  await add(a, 'r1', 'odd', 'r2');
  await a.catchUp();
  await b.catchUp();
  expect(titles(b)).toEqual(titles(a).filter(title => title !== 'odd'));
  expect(b.engine.pullNotice).toContain('部分待办暂未处理');
  b.engine.addKind(todos);
  await settle();
});

test.each(['failed', 'same', 'empty'] as const)('a page that is %s costs nothing', async way => {
  const names = Array.from({ length: 5 }, (_, index) => `${way} ${index}`);
  await add(a, ...names);
  await a.catchUp();
  const end = service.fault('small_pages', { size: 2 });
  service.fault('broken_page', { way, times: 1 });
  await b.engine.pullAll();
  expect(b.engine.pullNotice).toBe('分页拉取未完成，原游标已保留');
  await settle();
  end();
  expect(titles(b)).toEqual(expect.arrayContaining(names));
});

test('a long list goes on where it was when the app is killed', async () => {
  const names = Array.from({ length: 9 }, (_, index) => `long ${index}`);
  const taken = () => titles(b).filter(title => names.includes(title));
  await add(a, ...names);
  await a.catchUp();
  const ends = [
    service.fault('small_pages', { size: 2 }),
    service.fault('late', { ...pull, times: 9, seconds: 0.1 }),
  ];
  void b.engine.pullAll();
  await expect.poll(() => taken().length).toBeGreaterThan(3);
  await a.todos.deleteTodo('long 0 id');
  await a.catchUp();
  // Leaves out the requests of the first run, so that the ones checked below belong to going on.
  b.device.http.requests.length = 0;
  await b.kill();
  // Nobody calls `pullAll` here: `start` finds the pull that was cut off and goes on by itself.
  await expect.poll(taken).toEqual(names.slice(1));
  const pulls = b.device.http.requests.filter(({ url }) => url.includes('batch_pull'));
  expect(pulls[0]?.url).not.toContain('todo_last_server_time');
  expect(pulls[1]?.url).toContain('pull_page=');
  for (const end of ends) end();
});

test('a pull that nobody wants any more writes nothing', async () => {
  await add(a, 'late');
  await a.catchUp();
  service.fault('late', { ...pull, seconds: 0.3 });
  const pulled = b.engine.pullAll();
  // The request must be on its way before the setting changes, otherwise no run would be there to
  // end.
  await expect.poll(() => b.device.http.requests.at(-1)?.url).toContain('batch_pull');
  b.services.get(appSettingsKey).change({ enableCloudSync: false });
  // The run is no longer current, and the engine drops it quietly, so this still resolves.
  await pulled;
  expect(titles(b)).not.toContain('late');
  b.services.get(appSettingsKey).change({ enableCloudSync: true });
  await settle();
  // The ended run must not have noted the row as fetched, or it would be missing for good.
  expect(titles(b)).toContain('late');
});
