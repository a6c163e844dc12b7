import { beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { startPushes } from '../../reminders/push/start_pushes.ts';
import type { PasswordMode } from './open_password_page.ts';
import { PasswordForm } from './password_form.ts';

const anna = 'anna@example.com';
const subscription = JSON.stringify({
  endpoint: 'https://push.example.com/phone',
  keys: { p256dh: 'A'.repeat(87), auth: 'A'.repeat(22) },
});

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

test.each<PasswordMode>(['loggedIn', 'emailReset'])(
  'a new password ends no download, keeps back no change and costs no pushes: %s',
  async mode => {
    await using service = await TestService.start();
    await service.signUp(anna, 'secret');
    await using former = await CloudDevice.start(service);
    await former.signIn(anna, 'secret');
    const names = Array.from({ length: 9 }, (_, index) => `todo ${index}`);
    await former.todos.change(edit => {
      for (const title of names) edit.addTodo(new TodoItem({ id: title, title }));
    });
    await former.settle();

    await using device = await CloudDevice.start(service, { isLive: true });
    const { users, todos, services } = device;
    const { clock, http } = device.device;
    startPushes(services, users, {
      subscribe: async () => subscription,
      unsubscribe: async () => {},
      sendLater: () => true,
      findNotices: async () => [],
      listen() {},
    });
    /** The session with which the service was told of the phone. */
    const toldWith = () =>
      http.requests.findLast(({ url }) => url.endsWith('reminders/sound'))?.headers?.authorization;
    const present = () => `Bearer ${users.tokenFor(`${service.address}/1.0/`)}`;
    service.fault('small_pages', { size: 2 });
    service.fault('late', { path: '/sync/batch_pull', seconds: 0.1 });
    await device.signIn(anna, 'secret');
    await expect.poll(toldWith).toBe(present());
    await expect.poll(() => todos.todos.length).toBeGreaterThan(1);
    await todos.addTodo(new TodoItem({ id: 'own', title: 'own' }));

    const form = new PasswordForm({ services, mode, account: anna, close() {} });
    form.attach(() => {});
    if (mode === 'emailReset') {
      await form.sendCode();
      form.code.type(service.codeFor(anna));
    }
    const earlier = present();
    service.fault('unreachable', { path: '/user/info', times: 1 });
    form.type({ oldPassword: 'secret', password: 'newer secret' });
    await form.submit();
    expect(todos.todos.length).toBeLessThan(10);
    expect(present()).not.toBe(earlier);

    const isDone = () => {
      clock.advance(1_000);
      return todos.todos.length === 10 && device.queue.waiting.length === 0;
    };
    await expect.poll(isDone).toBe(true);
    await expect.poll(toldWith).toBe(present());
    await former.signIn(anna, 'newer secret');
    await former.settle();
    expect(former.todos.getTodo('own')).not.toBeNull();
  },
);
