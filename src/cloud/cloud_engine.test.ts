import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { FaultName, FaultOptions } from '../../service/faults/faults.ts';
import { CloudDevice } from '../../tests/harness/cloud_device.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { userManagerKey } from './session/user_manager.ts';

const anna = ['anna@example.com', 'secret'] as const;

let service: TestService;
let a: CloudDevice;
let b: CloudDevice;

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  service = await TestService.start();
  await service.signUp(...anna);
  [a, b] = await Promise.all([CloudDevice.start(service), CloudDevice.start(service)]);
  await Promise.all([a.signIn(...anna), b.signIn(...anna)]);
});
afterAll(async () => {
  for (const one of [a, b, service]) await one[Symbol.asyncDispose]();
});

const titles = ({ todos }: CloudDevice) => todos.todos.map(({ title }) => title).sort();
const add = ({ todos }: CloudDevice, ...names: string[]) =>
  todos.change(edit => {
    for (const name of names) edit.addTodo(new TodoItem({ id: `${name} id`, title: name }));
  });
const rename = ({ todos }: CloudDevice, name: string, title: string) =>
  todos.updateTodo(`${name} id`, todo => todo.copyWith({ title }));

/** Until both have the same and nothing waits. */
async function settle() {
  for (let round = 0; round < 6; round++) for (const device of [a, b]) await device.catchUp();
  const unsent = [a, b].flatMap(({ todos }) => todos.todos.filter(({ needsCloudSync }) => needsCloudSync));
  expect(unsent.map(({ title }) => title)).toEqual([]);
  expect(titles(a)).toEqual(titles(b));
}

const push = { path: '/sync/push', times: 1 };
const pull = { path: '/sync/batch_pull', times: 1 };
const notWhole = '云同步响应缺少或包含无效的 todo_list / todo_last_server_time，原游标已保留';
const pagesBroken = '分页拉取未完成，原游标已保留';
/** What goes wrong once, and what the user reads meanwhile. */
const faults: readonly [FaultName, FaultOptions, string?][] = [
  ['lost', push],
  ['unreachable', push],
  ['garbled', push],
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
  ['cursor_back', pull, notWhole],
  ['loose', pull],
  ['old_service', pull],
  ['bad_row', pull, '部分待办暂未处理，原始数据已保留，下次同步重新检查'],
  ['small_pages', { size: 1 }],
];

test('whatever goes wrong on the way, both have the same in the end, and each todo once', async () => {
  for (const [at, [name, options, notice]] of faults.entries()) {
    const [one, two] = [`${at}.1`, `${at}.2`];
    await add(a, one, two);
    if (options.path === pull.path) await a.catchUp();
    const end = service.fault(name, options);
    if (options.path === pull.path) await b.engine.pullAll();
    else await a.catchUp();
    expect([name, b.engine.pullNotice ?? '']).toEqual([name, expect.stringContaining(notice ?? '')]);
    await rename(a, one, `${at}.1 anew`);
    await a.todos.deleteTodo(`${two} id`);
    await b.catchUp();
    end();
    await settle();
    expect(titles(b).filter(title => title.startsWith(`${at}.`))).toEqual([`${at}.1 anew`]);
  }
});
