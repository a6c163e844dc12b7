import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { OpenedPages } from '../../src/app/shell/opened_pages.ts';
import { _appInit } from '../../src/app/start/app_init.ts';
import { createServices } from '../../src/app/start/app_services.ts';
import { appMomentsKey } from '../../src/app_state/app_moments.ts';
import type { Services } from '../../src/app_state/services.ts';
import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import { isJsonObject } from '../../src/base/text/json_object.ts';
import { cloudEngineKey } from '../../src/cloud/cloud_engine.ts';
import type { CloudKind } from '../../src/cloud/cloud_kind.ts';
import { syncQueueManagerKey } from '../../src/cloud/queue/sync_queue_manager.ts';
import { CloudRequestThrottle } from '../../src/cloud/session/request_throttle.ts';
import { userManagerKey } from '../../src/cloud/session/user_manager.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { type TodoManager, todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { sentForm, type TestService } from '../servers/test_service.ts';
import { Deadline, deadlyDevice } from './deadly_device.ts';

const marks = ['needsCloudSync', 'syncStatus', 'remoteId', 'updatedAt'] as const;

function plainTodos(todos: TodoManager, check: (clientId: string) => void): CloudKind<TodoItem> {
  return {
    entityType: 'todo',
    label: '待办',
    toPushItem: todo => ({
      clientId: todo.id,
      data: Object.fromEntries(
        Object.entries(todo.toJson()).filter(([name]) => !marks.includes(name as never)),
      ),
    }),
    withRemoteId: (todo, remoteId) => todo.copyWith({ remoteId }),
    fromRow({ id, clientId, data }, present) {
      check(clientId);
      if (!isJsonObject(data)) throw new Error('no data');
      return TodoItem.fromJson({ ...data, id: present?.id ?? clientId, remoteId: id, syncStatus: 1 });
    },
    change: work =>
      todos.change(edit =>
        work({
          find: ({ id, clientId }) =>
            todos.todos.find(todo => todo.remoteId === id) ??
            todos.todos.find(todo => todo.id === clientId && !todo.remoteId) ??
            null,
          put(todo, _, isUnsent) {
            const options = { sync: false, touch: false };
            const marked = todo.copyWith({
              needsCloudSync: isUnsent,
              syncStatus: isUnsent ? 'pending' : 'synced',
            });
            edit.addTodo(marked, options);
          },
          remove: (_, todo) => todo && edit.deleteTodo(todo.id, { sync: false }),
        }),
      ),
  };
}

/** One of the devices of an account, with the whole app on it. */
export class CloudDevice implements AsyncDisposable {
  services!: Services;
  check: (clientId: string) => void = () => {};
  private deadline = new Deadline(0);

  private constructor(public device: TestDevice) {}

  static async start(service: TestService): Promise<CloudDevice> {
    const cloudDevice = new CloudDevice(await createTestDevice({ service: service.address }));
    await cloudDevice.startApp();
    return cloudDevice;
  }

  get todos(): TodoManager {
    return this.services.get(todoManagerKey);
  }

  get engine() {
    return this.services.get(cloudEngineKey);
  }

  get queue() {
    return this.services.get(syncQueueManagerKey);
  }

  async signIn(email: string, password: string): Promise<void> {
    const users = this.services.get(userManagerKey);
    const fields = { email, password: sentForm(password) };
    const { data } = await users.postJson('/user/login/email', fields);
    await users.applySignInResponse(data ?? {});
  }

  /** Ends the app between any two steps of what it does, and starts it again. */
  async kill(): Promise<void> {
    this.deadline.start();
    this.device = await this.device.reopen();
    await this.startApp();
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.deadline.start();
    await this.device.dispose();
  }

  /** Lets time pass and pulls, until nothing is on its way any more. */
  async catchUp(): Promise<void> {
    this.device.clock.advance(300_000);
    await this.engine.pullAll();
    // Time must not run out for what is on its way.
    for (let turn = 0; turn < 10; turn++) {
      await nextTurn();
      await this.queue.whenQuiet();
    }
  }

  private async startApp(): Promise<void> {
    this.deadline = new Deadline(0);
    const device = deadlyDevice(this.device, this.deadline);
    const page = { isVisible: new ValueNotifier(true), vibrate() {} };
    this.services = createServices(device, page, new OpenedPages());
    this.services.get(appMomentsKey).join('PlainTodos', {
      started: () => this.engine.addKind(plainTodos(this.todos, clientId => this.check(clientId))),
    });
    await _appInit(device, this.services);
    // The service is not spared here.
    const { clock } = this.device;
    const throttle = new CloudRequestThrottle(clock, () => clock.instant);
    Object.assign(this.services.get(userManagerKey).api, { throttle });
  }
}
