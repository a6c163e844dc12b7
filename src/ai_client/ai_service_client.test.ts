import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import type { FaultName, FaultOptions } from '../../service/faults/faults.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { signedInUsers } from '../cloud/session/fixtures/signed_in_users.ts';
import type { UserManager } from '../cloud/session/user_manager.ts';
import { noAssistantAbilities } from '../platform/assistant.ts';
import type { Device } from '../platform/device.ts';
import { AiServiceClient } from './ai_service_client.ts';

const body = { inputText: '讲个笑话', localTime: '2027-01-06 10:00' };
const never = new AbortController().signal;

async function start() {
  const service = await TestService.start();
  const device = await createTestDevice({ assistant: await service.startAssistant() });
  const skills = new AiServiceClient({ device, users: null });
  return {
    ...{ service, device, skills },
    /** What has come of an answer, and how it ended. */
    async read(signal = never, onPiece = (_: string) => {}) {
      let text = '';
      try {
        for await (const piece of skills.stream('chat', body, signal)) {
          text += piece;
          onPiece(text);
        }
        return [text];
      } catch (error) {
        return [text, (error as Error).message];
      }
    },
    async [Symbol.asyncDispose]() {
      await device.dispose();
      await service[Symbol.asyncDispose]();
    },
  };
}

async function* joke() {
  yield '- 慢慢来';
  yield '\n\n';
  yield '- 先做*五*分钟😀';
}

test('an answer comes whole over any connection, and what has come of a broken one stays', async () => {
  await using app = await start();
  const { service } = app;
  service.assistant.answer('chat', joke);
  const whole = '- 慢慢来\n\n- 先做*五*分钟😀';
  const network = '网络连接异常，请检查网络后重试。';
  const table: readonly [FaultName, FaultOptions, readonly string[]][] = [
    ['pieces', {}, [whole]],
    ['pieces', { size: 7, hasReturns: true }, [whole]],
    ['no_done', {}, [whole]],
    ['after_done', {}, [whole]],
    ['bare', {}, [whole]],
    ['wait', { seconds: 0.01 }, [whole]],
    ['cut', {}, ['- 慢慢来', network]],
    ['cut', { size: 2, errcode: -10 }, ['- 慢慢来\n\n', '没有得到可用的回答，请换个说法再试。']],
    ['unreachable', {}, ['', network]],
    ['refused', { status: 429, errcode: -26 }, ['', '操作过于频繁，请稍后再试']],
  ];
  for (const [fault, options, expected] of table) {
    service.fault(fault, { path: '/cvcal/ai/chat', times: 1, ...options });
    expect([fault, options, await app.read()]).toEqual([fault, options, expected]);
  }
});

test('what is stopped, or falls silent, ends at once', async () => {
  await using app = await start();
  const { service, device, skills } = app;
  service.assistant.answer('chat', joke);
  const stop = new AbortController();
  expect(await app.read(stop.signal, () => stop.abort())).toEqual(['- 慢慢来', 'canceled']);

  const sent = device.http.requests.length;
  expect(await app.read(stop.signal)).toEqual(['', 'canceled']);
  await expect(skills.request('intention', body, stop.signal)).rejects.toThrow('canceled');
  expect(device.http.requests).toHaveLength(sent);

  for (const fault of ['silent', 'late'] as const) {
    const end = service.fault(fault, { path: '/cvcal/ai/chat', seconds: 60 });
    const asked = service.assistant.requests.length;
    const silent = app.read();
    await expect.poll(() => service.assistant.requests.length).toBe(asked + 1);
    device.clock.advance(60_000);
    expect([fault, await silent]).toEqual([fault, ['', '请求超时，请稍后重试。']]);
    end();
  }
});

test('an answer may take any time, as long as something comes each minute', async () => {
  await using app = await start();
  const { service, device } = app;
  let heard = 0;
  service.assistant.answer('chat', async function* () {
    for (const [index, piece] of ['慢', '慢', '来'].entries()) {
      yield piece;
      await vi.waitUntil(() => heard > index, { interval: 1 });
    }
  });
  const text = await app.read(never, () => {
    device.clock.advance(40_000);
    heard++;
  });
  expect(text).toEqual(['慢慢来']);
});

test('a whole answer comes as it is, and a refusal says why', async () => {
  await using app = await start();
  const { service, skills } = app;
  service.assistant.answer('intention', ({ inputText }) => [{ action: 'chat', origin_text: inputText }]);
  expect(JSON.parse(await skills.request('intention', body, never))).toEqual([
    { action: 'chat', origin_text: '讲个笑话' },
  ]);
  expect(service.assistant.requests).toMatchObject([{ skill: 'intention', body }]);
  await expect(skills.request('unknown', body, never)).rejects.toThrow('数据类型不支持');
  expect(await skills.readAbilities()).toEqual({ model: false, speech: false, pictures: false });
});

test('whoever has an account asks its service, all others the one of this app', async () => {
  const service = 'https://service.example';
  const assistant = { address: 'https://own.example', token: 'own' };
  await using device = await createTestDevice({ service, assistant });
  const { http } = device;
  const config = { ai_demo_token: 'demo' };
  http.on(`GET ${service}/1.0/app/config`, () => ({ body: JSON.stringify(config) }));
  http.on('POST https://*', () => ({ body: '{}' }));
  const ask = async (users: UserManager | null, on: Device = device) => {
    await new AiServiceClient({ device: on, users }).request('intention', body, never).catch(() => {});
    const { url, headers } = http.requests.at(-1) ?? {};
    return [new URL(url ?? '').origin, headers?.authorization];
  };
  const anna = signedInUsers();
  expect(await ask(anna)).toEqual([service, 'Bearer a token']);
  expect(await ask(signedInUsers({ isDemo: true }))).toEqual([service, 'Bearer demo']);
  expect(await ask(null)).toEqual([assistant.address, 'Bearer own']);

  const findAbilities = (users: UserManager | null) => new AiServiceClient({ device, users }).findAbilities();
  expect(await findAbilities(anna)).toEqual({ model: true, speech: true, pictures: true });
  expect(await findAbilities(null)).toEqual(noAssistantAbilities);

  http.on(`POST ${service}/*`, () => ({ status: 401 }));
  await ask(anna);
  expect(anna.isSessionExpired).toBe(true);
  expect(await ask(anna)).toEqual([assistant.address, 'Bearer own']);
  const phone = { ...device, abilities: { ...device.abilities, ownAssistant: false } };
  expect(await ask(anna, phone)).toEqual([service, 'Bearer demo']);
});
