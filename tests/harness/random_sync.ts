import { setImmediate as nextTurn } from 'node:timers/promises';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import type { HttpRequest } from '../../src/platform/http.ts';
import { HttpError } from '../../src/platform/http.ts';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';
import { randomFrom } from './random.ts';

const anna = ['anna@example.com', 'secret'] as const;
const fields = ['title', 'description', 'location'] as const;
const steps = 80;

/** Three devices of one account, on which somebody works at random while answers get lost. Gives what is wrong at the end. */
export async function syncAtRandom(seed: number): Promise<readonly string[]> {
  const random = randomFrom(seed);
  const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
  await using service = await TestService.start();
  await service.signUp(...anna);
  const devices: CloudDevice[] = [];
  let isCalm = false;
  let isEnded = false;
  let requests = 0;
  const log: string[] = [];
  const spoil = (device: CloudDevice, name: string) => {
    const { http } = device.device;
    const send = http.send.bind(http);
    Object.assign(http, {
      async send(request: HttpRequest) {
        requests++;
        const fate = isCalm ? 1 : random();
        if (fate < 0.05) throw new HttpError('unreachable', 'No network');
        const answer = await send(request);
        const lost = fate < 0.2;
        const text = await answer.text();
        const { search } = new URL(request.url);
        const query = search.replace(/pull_pages=1|data_type=2|last_server_time|is_delete=0|&/g, '');
        log.push(`${name} asks ${query} ${sketch(request.body)}${lost ? ' LOST' : ''} -> ${sketch(text)}`);
        if (lost) throw new HttpError('closed', 'The answer got lost');
        return { ...answer, status: answer.status, headers: answer.headers, text: async () => text };
      },
    });
  };
  try {
    for (const name of ['a', 'b', 'c']) {
      const device = await CloudDevice.start(service);
      await device.signIn(...anna);
      spoil(device, name);
      devices.push(device);
    }
    const [, , last] = devices;
    if (last) {
      last.check = clientId => {
        if (!isCalm && clientId.endsWith('3')) throw new Error('Not readable here');
      };
    }
    /** By todo and field: who has written there, and what last. */
    const written = new Map<string, Map<string, string>>();
    const created = new Set<string>();
    const deleted = new Set<string>();
    for (let step = 0; step < steps; step++) {
      const at = Math.floor(random() * devices.length);
      const device = devices[at] as CloudDevice;
      const name = 'abc'[at] ?? '';
      const { todos } = device;
      const what = random();
      const todo = todos.todos.length > 0 ? pick(todos.todos) : null;
      if (what < 0.25 || !todo) {
        const id = `${name}${step}`;
        created.add(id);
        log.push(`${name} adds ${id}`);
        await todos.addTodo(new TodoItem({ id, title: id, description: '', location: '' }));
      } else if (what < 0.65) {
        const field = pick(fields);
        const value = `${name}${step}`;
        const writers = written.get(`${todo.id} ${field}`) ?? new Map();
        written.set(`${todo.id} ${field}`, writers.set(name, value));
        log.push(`${name} changes ${todo.id} ${field} to ${value}`);
        await todos.updateTodo(todo.id, item => item.copyWith({ [field]: value }));
      } else if (what < 0.72) {
        deleted.add(todo.id);
        log.push(`${name} deletes ${todo.id}`);
        await todos.deleteTodo(todo.id);
      } else if (what < 0.78) {
        log.push(`${name} killed`);
        await device.kill();
        log.push(`${name} started`);
      } else {
        void device.engine.pullAll();
      }
      device.device.clock.advance(pick([0, 20, 100, 1_000, 10_000]));
      for (let turn = random() * 30; turn > 0; turn--) await nextTurn();
    }

    isCalm = true;
    const faults = () => {
      const wrong: string[] = [];
      const shown = devices.map(({ todos }) =>
        todos.todos
          .filter(({ id }) => !id.startsWith('tip_'))
          .map(todo => `${todo.id} ${todo.remoteId} ${fields.map(field => todo[field]).join('|')}`)
          .sort()
          .join('\n'),
      );
      if (new Set(shown).size > 1) wrong.push(`Not the same:\n${shown.join('\n--\n')}`);
      const ids = devices[0]?.todos.todos.map(({ id }) => id) ?? [];
      const remoteIds = new Set(devices[0]?.todos.todos.map(({ remoteId }) => remoteId));
      if (remoteIds.size !== ids.length) wrong.push('Something is doubled');
      for (const id of created) if (!deleted.has(id) && !ids.includes(id)) wrong.push(`${id} is lost`);
      for (const id of ids) if (!created.has(id) && !id.startsWith('tip_')) wrong.push(`${id} is new`);
      for (const [place, writers] of written) {
        const [id = '', field = ''] = place.split(' ');
        const todo = devices[0]?.todos.getTodo(id);
        const [value] = [...writers.values()];
        // Who cannot read what the others have changed sends the rest as it was.
        const isReadable = !id.endsWith('3');
        if (writers.size === 1 && isReadable && !deleted.has(id) && todo?.[field as 'title'] !== value) {
          wrong.push(`${id} has another ${field} than ${value}`);
        }
      }
      for (const [at, { todos, queue, engine }] of devices.entries()) {
        const waiting = todos.todos.filter(
          ({ id, needsCloudSync }) => needsCloudSync || queue.isWaiting('todo', id),
        );
        if (process.env.SHOW && isEnded)
          for (const { id } of waiting)
            console.log(
              JSON.stringify(queue['entries'].find(`todo ${id}`)),
              todos.getTodo(id)?.needsCloudSync,
            );
        if (waiting.some(({ id }) => !id.startsWith('tip_'))) wrong.push(`${'abc'[at]} has something unsent`);
        if (engine.pullNotice) wrong.push(`${'abc'[at]}: ${engine.pullNotice}`);
      }
      return wrong;
    };
    const end = performance.now() + 15_000;
    let rounds = 0;
    do {
      rounds++;
      for (const device of devices) await device.catchUp();
    } while ((faults().length > 0 || rounds < 4) && performance.now() < end);
    isEnded = true;
    const wrong = faults();
    if (process.env.SHOW) console.log(log.join('\n'), '\n', requests, rounds, devices[0]?.todos.todos.length);
    if (wrong.length === 0) return [];
    const ids = wrong.flatMap(text => text.match(/\b[abc]\d+/g) ?? []);
    return [
      ...wrong,
      ...log.filter(line => ids.some(id => line.includes(id)) || /killed|started/.test(line)),
    ];
  } finally {
    for (const device of devices) await device[Symbol.asyncDispose]();
  }
}

/** What a request or an answer says of todos, in short. */
function sketch(text: unknown): string {
  const json = JSON.parse(typeof text === 'string' && text.startsWith('{') ? text : '{}');
  const rows = json.data ?? json.todo_list ?? [];
  const shown = (Array.isArray(rows) ? rows : []).map(({ id, client_id: name, is_delete: gone, data }) => {
    const todo = data ? JSON.parse(data) : {};
    return `${name}=${id}${gone ? ' deleted' : ''} ${fields.map(field => todo[field]).join('|')}`;
  });
  return `${json.errcode ?? ''} ${json.todo_last_server_time ?? json.last_server_time ?? ''} ${shown.join('; ')}`;
}
