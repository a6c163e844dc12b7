import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Phone } from '../harness/phone.ts';
import { signIn } from '../harness/sign_in.ts';
import { PushServer } from '../servers/push_server.ts';
import { TestService } from '../servers/test_service.ts';

test('a closed phone rings for what was made on another device, and names nothing once the account has left', async () => {
  await using pushes = await PushServer.start();
  await using service = await TestService.start({
    app: process.env.APP_BUILD ?? '',
    pushAgent: pushes.agent,
  });
  const token = await service.signUp('anna@example.com', 'secret1');
  const folder = await mkdtemp(join(tmpdir(), 'phone-'));
  const phone = await Phone.start({
    address: service.address,
    folder,
    subscription: pushes.subscription(),
    cutOff: () => service.fault('unreachable'),
  });
  onTestFinished(async () => {
    await phone.end();
    await rm(folder, { recursive: true });
  });
  pushes.deliver = text => phone.push(text);
  /** On another device, where it rings in a moment. */
  const makeTodo = async (id: string, title: string) => {
    const data = JSON.stringify({ text: title, title });
    const item = { id: 0, client_id: id, is_delete: 0, data };
    await service.ask('POST /sync/push?data_type=2&last_server_time=0', { data: [item] }, token);
    const row = { client_id: id, item_type: 'todo', title, trigger_time: Date.now() + 500, payload: id };
    await service.ask('POST /reminders/report', { reminders: [row] }, token);
  };

  const page = await phone.open();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByText('跳过引导').click();
  await page.pause();
  await signIn(page);
});
