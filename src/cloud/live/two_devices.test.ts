import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { FaultName, FaultOptions } from '../../../service/faults/faults.ts';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { TodoItem } from '../../events/model/todo_item.ts';

const anna = ['anna@example.com', 'secret'] as const;

let service: TestService;
let a: CloudDevice;
let b: CloudDevice;

beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());
beforeAll(async () => {
  service = await TestService.start();
  await service.signUp(...anna);
  [a, b] = [
    await CloudDevice.start(service, { isLive: true }),
    await CloudDevice.start(service, { isLive: true }),
  ];
  for (const device of [a, b]) await device.signIn(...anna);
});
afterAll(async () => {
  for (const one of [a, b, service]) await one[Symbol.asyncDispose]();
});

const asked = (path: string) => b.device.http.requests.filter(({ url }) => url.includes(path)).length;

/** Lets time pass on both devices, so many times as fast as it does. */
function hurry(times: number) {
  const passing = setInterval(() => {
    for (const { device } of [a, b]) device.clock.advance(5 * times);
  }, 5);
  onTestFinished(() => clearInterval(passing));
}

test.each<[FaultName | 'nothing', FaultOptions, times: number]>([
  ['nothing', {}, 10],
  ['notice_early', { seconds: 0.1 }, 10],
  ['stream_cut', { times: 2 }, 10],
  ['stream_silent', {}, 200],
  ['notice_lost', { times: 1 }, 2_000],
])('a todo arrives on the other device by itself: %s goes wrong', async (fault, options, times) => {
  const end = fault === 'nothing' ? () => {} : service.fault(fault, options);
  hurry(times);
  await a.todos.addTodo(new TodoItem({ id: fault, title: fault }));
  await expect.poll(() => b.todos.getTodo(fault)?.title).toBe(fault);
  end();
  if (fault === 'nothing') expect(asked('sse')).toBe(1);
});
