import { expect, type TestContext, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { day, minute } from '../service_clock.ts';

const anna = 'anna@example.com';
const phone = '13800000000';
const secret = sentForm('secret');
const newSecret = sentForm('new secret');

onEachDatabase(makeDatabase => {
  async function start(finished: TestContext['onTestFinished']) {
    const clock = new ManualClock(Date.UTC(2026, 0, 1));
    const service = await TestService.start({ database: await makeDatabase(), clock });
    finished(() => service[Symbol.asyncDispose]());
    const codeFor = async (address: string, from: string) => {
      const [way, name] = address.includes('@') ? ['email', 'email_code'] : ['phone', 'sms_code'];
      expect(await service.ask(`POST /user/${name}`, { [way]: address, from })).toMatchObject({ errcode: 0 });
      return service.codeFor(address);
    };
    const errcodeOf = async (token: string) => (await service.ask('GET /user/info', {}, token)).errcode;
    return { clock, service, codeFor, errcodeOf };
  }

  // These tests run side by side, as hashing passwords takes its time.
  test.concurrent('somebody signs up, and is told who that is', async ({ onTestFinished }) => {
    const { clock, service, codeFor } = await start(onTestFinished);
    expect(await service.ask('GET /user/check/email', { email: anna })).toEqual({ status: 200, errcode: 0 });
    const fields = { email: 'Anna@Example.com', password: secret, nick_name: '', device_id: 'laptop' };
    const code = await codeFor(anna, '1');
    const { token, ...session } = await service.ask('POST /user/signup/email', { ...fields, code });
    const now = clock.instant / 1000;
    expect(session).toEqual({
      status: 200,
      errcode: 0,
      user_info: {
        id: now,
        nick_name: '',
        headimgurl: '',
        phone: '',
        phone_verified: 0,
        email: anna,
        email_verified: 1,
        create_time: now,
        login_time: now,
        device_id: 'laptop',
        login_count: 1,
        has_password: true,
        union_id: '',
      },
      notification_targets: { email_bound: true, weixin_bound: false, weixin_mp_subscribed: false },
      settings: {
        email_notify: 0,
        sms_notify: 0,
        weixin_notify: 0,
        app_notify: 1,
        birthday: '',
        birthday_is_lunar: 0,
        weixin_create_event_category_remote_id: 0,
        weixin_create_todo_list_remote_id: 0,
        weixin_create_todo_list_name: '',
        weixin_create_todo_priority: 0,
      },
    });
    expect(await service.ask('GET /user/info', { refresh_token: 1 }, String(token))).toEqual(session);
    expect(await service.ask('GET /user/check/email', { email: anna })).toMatchObject({ errcode: -8 });
    expect(await service.ask('POST /user/login/email', { email: anna, password: newSecret })).toEqual({
      status: 200,
      errcode: -3,
      errmsg: '账号或密码错误',
    });
  });

  test.concurrent('what was done stays done when its answer is lost and it is asked for again', async ({
    onTestFinished,
  }) => {
    const { clock, service, codeFor, errcodeOf } = await start(onTestFinished);
    const twice = async (request: string, fields: object, token = '') => {
      service.fault('lost', { times: 1 });
      await expect(service.ask(request, fields, token)).rejects.toThrow();
      const answer = await service.ask(request, fields, token);
      expect(answer).toMatchObject({ errcode: 0 });
      return String(answer.token);
    };
    const signUp = { email: anna, password: secret, code: await codeFor(anna, '1') };
    let token = await twice('POST /user/signup/email', signUp);
    const id = clock.instant / 1000;

    const change = { type: 'password', old_password: secret, password: newSecret };
    token = await twice('POST /user/update/password', change, token);
    await twice('POST /user/bind/phone', { phone, code: await codeFor(phone, '4') }, token);
    clock.advance(2 * minute);
    await twice('POST /user/unbind/phone', { code: await codeFor(phone, '4') }, token);

    clock.advance(2 * day);
    const renewed = await service.ask('GET /user/info', { refresh_token: 1 }, token);
    expect(await errcodeOf(token)).toBe(0);
    expect(await errcodeOf(String(renewed.token))).toBe(0);
    clock.advance(11 * minute);
    expect(await errcodeOf(token)).toBe(-11);

    const reset = { type: 'email', account: anna, password: secret, code: await codeFor(anna, '3') };
    token = await twice('POST /user/update/password', reset);
    expect(await service.ask('GET /user/info', {}, token)).toMatchObject({ user_info: { id, phone: '' } });
    await twice('POST /user/delete', { password: secret }, token);
    expect(await service.ask('GET /user/check/email', { email: anna })).toMatchObject({ errcode: 0 });
  });

  test.concurrent('two requests at a time make one account, and leave one way to sign in', async ({
    onTestFinished,
  }) => {
    const { clock, service, codeFor } = await start(onTestFinished);
    const fields = { email: anna, password: secret, code: await codeFor(anna, '1') };
    const signUps = await Promise.all([1, 2].map(() => service.ask('POST /user/signup/email', fields)));
    const [id, other] = signUps.map(answer => (answer.user_info as { id: number }).id);
    expect(id).toBe(other);

    const token = String(signUps[0]?.token);
    await service.ask('POST /user/bind/phone', { phone, code: await codeFor(phone, '4') }, token);
    clock.advance(2 * minute);
    expect(await service.ask('POST /user/unbind/phone', { code: '000000' }, token)).toMatchObject({
      errcode: -5,
    });
    expect(await service.ask('GET /user/info', {}, token)).toMatchObject({ user_info: { phone } });
    const codes = { email: await codeFor(anna, '4'), phone: await codeFor(phone, '4') };
    const answers = await Promise.all(
      Object.entries(codes).map(([way, code]) => service.ask(`POST /user/unbind/${way}`, { code }, token)),
    );
    expect(answers.map(({ errcode }) => errcode).sort()).toEqual([-28, 0]);
  });

  test.concurrent('a new password ends the sessions of all others', async ({ onTestFinished }) => {
    const { service, codeFor, errcodeOf } = await start(onTestFinished);
    const [laptop, tablet] = [await service.signUp(anna, 'secret'), await service.logIn(anna, 'secret')];
    const stranger = await service.signUp('ben@example.com', 'secret');
    const prove = (password: string) =>
      service.ask(
        'POST /user/update/password',
        { type: 'password', old_password: password, password },
        laptop,
      );
    expect(await prove(secret)).toMatchObject({ errcode: 0, token: laptop });
    expect(await prove(newSecret)).toMatchObject({ errcode: -3 });
    expect(await errcodeOf(tablet)).toBe(0);

    const change = { type: 'password', old_password: secret, password: newSecret };
    const changed = String((await service.ask('POST /user/update/password', change, laptop)).token);
    expect([await errcodeOf(changed), await errcodeOf(tablet)]).toEqual([0, -11]);

    const reset = { type: 'email', account: anna, password: secret, code: await codeFor(anna, '3') };
    const back = String((await service.ask('POST /user/update/password', reset)).token);
    expect([await errcodeOf(back), await errcodeOf(changed), await errcodeOf(laptop)]).toEqual([0, -11, -11]);
    expect(await errcodeOf(stranger)).toBe(0);
  });

  test.concurrent('name, settings and addresses belong to one user', async ({ onTestFinished }) => {
    const { service, codeFor } = await start(onTestFinished);
    const [token, other] = [
      await service.signUp(anna, 'secret'),
      await service.signUp('ben@example.com', 'secret'),
    ];
    await service.ask('POST /user/update/nickname', { nick_name: 'Lily' }, token);
    await service.ask('POST /user/update/settings', { birthday: '1990-05-01' }, token);
    const changed = await service.ask('POST /user/update/settings', { app_notify: 0 }, token);
    expect(changed).toMatchObject({ settings: { birthday: '1990-05-01', app_notify: 0 } });
    const taken = { email: anna, code: await codeFor(anna, '4') };
    expect(await service.ask('POST /user/bind/email', taken, other)).toMatchObject({ errcode: -1 });

    await service.restart();
    expect(await service.ask('GET /user/info', {}, token)).toMatchObject({
      user_info: { nick_name: 'Lily' },
      settings: { birthday: '1990-05-01', app_notify: 0, email_notify: 0 },
    });
    expect(await service.ask('GET /user/info', {}, other)).toMatchObject({
      user_info: { nick_name: '', email: 'ben@example.com' },
      settings: { birthday: '', app_notify: 1 },
    });
  });

  test.concurrent('WeChat signs users in where it answers', async ({ onTestFinished }) => {
    const { service, codeFor } = await start(onTestFinished);
    expect(await service.ask('POST /user/weixin/app/login', { code: 'lily' })).toMatchObject({
      errcode: -12,
    });
    service.fault('weixin');
    const first = await service.ask('POST /user/weixin/app/login', { code: 'lily' });
    expect(first).toMatchObject({ created: true, user_info: { union_id: 'lily', has_password: false } });
    const token = String(first.token);
    expect(await service.ask('POST /user/weixin/app/login', { code: 'lily' })).toMatchObject({
      created: false,
    });
    expect(await service.ask('POST /user/weixin/unbind', {}, token)).toMatchObject({ errcode: -28 });
    expect(await service.ask('POST /user/delete', { password: secret }, token)).toMatchObject({
      errcode: -29,
    });

    const bind = { phone, code: await codeFor(phone, '4') };
    expect(await service.ask('POST /user/bind/phone', bind, token)).toMatchObject({ errcode: -29 });
    expect(await service.ask('POST /user/bind/phone', { ...bind, password: secret }, token)).toMatchObject({
      errcode: 0,
    });
    expect(await service.ask('POST /user/weixin/unbind', {}, token)).toMatchObject({ errcode: 0 });
    const login = { phone, password: secret };
    expect(await service.ask('POST /user/login/phone', login)).toMatchObject({ user_info: { union_id: '' } });
  });
});

test('where the keeper names who may, others get neither a code nor an account', async () => {
  await using service = await TestService.start({ invited: [anna] });
  expect(await service.signUp(anna, 'secret')).not.toBe('undefined');
  for (const [request, fields] of [
    ['POST /user/email_code', { from: '1' }],
    ['POST /user/signup/email', { password: secret, code: '123456' }],
  ] as const) {
    const answer = await service.ask(request, { email: 'ben@example.com', ...fields });
    expect(answer).toMatchObject({ errcode: -1, errmsg: expect.stringContaining('受邀') });
  }
});
