/*
 * Checks the assistant from outside: who may ask, how often, what a refusal says, and how a
 * streamed answer ends. Where a test needs a certain answer, it sets one with `answer` or `spoil`,
 * which return a function that ends the effect. Only the last test does without a service: it
 * gives `answerInPieces` a hand-made line and fake timers, to count signs of life over thirty
 * seconds.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import type { Line } from '../web/open_answer.ts';
import { answerInPieces } from './answer_pieces.ts';
import { noUsableAnswer } from './refusals.ts';

/**
 * From 6 January, 25 days lead to 31 January, 28 more to 28 February, 31 to 31 March, and the last
 * 16 to 16 April, which is the `target_date` expected below.
 */
const question = { localTime: '2027-01-06 10:00:00 星期三', inputText: '100天后是几号' };

test('whoever is signed in or tries the demo gets a bare answer, and else hears why not', async () => {
  await using service = await TestService.start();
  const { token: demo } = await service.startAssistant();
  const anna = await service.signUp('anna@example.com', 'secret');
  const ask = (skill: string, body: unknown, token: string) =>
    service.ask(`POST /cvcal/ai/${skill}`, body as object, token);
  const day = { status: 200, target_date: '2027-04-16' };
  expect([await ask('calculate-date', question, anna), await ask('calculate-date', question, demo)]).toEqual([
    day,
    day,
  ]);
  // In the row with a million letters, the key, quotes and braces of the JSON bring the body just
  // over the 1,000,000 bytes that a route takes.
  const refusals: readonly [string, unknown, string, object][] = [
    ['chat', question, '', { status: 401, errcode: -11, errmsg: '请先登录再使用 AI 功能。' }],
    ['chat', [], anna, { status: 400, errcode: -20, errmsg: '提交数据格式错误' }],
    ['chat', { inputText: 'x'.repeat(1_000_000) }, anna, { status: 413, errcode: -20 }],
    ['unknown', question, anna, { status: 404, errcode: -19, errmsg: '数据类型不支持' }],
    ['calculate-date', { ...question, inputText: '?' }, anna, { status: 501, errcode: 501 }],
  ];
  for (const [skill, body, token, expected] of refusals) {
    expect([skill, await ask(skill, body, token)]).toEqual([skill, expect.objectContaining(expected)]);
  }
});

test('nobody asks more than 60 times a minute, or 3 times at once', async () => {
  const clock = new ManualClock(0);
  await using service = await TestService.start({ clock });
  const { token } = await service.startAssistant();
  const ask = () => service.ask('POST /cvcal/ai/calculate-date', question, token);
  const tooOften = { status: 429, errcode: -26, errmsg: '操作过于频繁，请稍后再试' };

  let goOn = () => {};
  const held = new Promise<void>(resolve => {
    goOn = resolve;
  });
  // The answers hang until `goOn` is called, which keeps three requests under way.
  const end = service.assistant.answer('calculate-date', () => held.then(() => ({})));
  const three = [ask(), ask(), ask()];
  // The fourth must not be sent before the three have arrived, or it could take the place of one
  // of them.
  await expect.poll(() => service.assistant.requests.length).toBe(3);
  expect(await ask()).toEqual(tooOften);
  goOn();
  await Promise.all(three);
  end();

  // The three have been counted, but not the one refused for being too many at once, as that check
  // comes before the count. So 57 more make 60, and the next is refused.
  for (let count = 3; count < 60; count++) expect(await ask()).toMatchObject({ status: 200 });
  expect(await ask()).toEqual(tooOften);
  clock.advance(60_000);
  expect(await ask()).toMatchObject({ status: 200 });
});

test('a bad model is played on what the rules answer', async () => {
  await using service = await TestService.start();
  const { token } = await service.startAssistant();
  const items = [{ id: 'a', title: '购物清单' }];
  const asked = { ...question, inputText: '购物清单便签', domain: 'note', mode: 'query', items };
  const end = service.assistant.spoil('local-data-operation', 'unknown_id', { id: 'b' });
  const ask = () => service.ask('POST /cvcal/ai/local-data-operation', asked, token);
  // The rules find only `a`. The spoiled answer repeats it and adds `b`, which is not among the
  // items.
  expect(await ask()).toMatchObject({ ids: ['a', 'a', 'b'] });
  end();
  expect(await ask()).toMatchObject({ ids: ['a'] });
});

test('whoever reads slowly still hears why an answer has ended early', async () => {
  await using service = await TestService.start();
  const { address, token } = await service.startAssistant();
  service.assistant.answer('chat', async function* () {
    yield '慢慢来';
    throw noUsableAnswer();
  });
  const { body } = await fetch(`${address}/1.0/cvcal/ai/chat`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: JSON.stringify(question),
  });
  let text = '';
  for await (const bytes of body ?? []) {
    text += Buffer.from(bytes).toString();
    await wait(50);
  }
  // The `s` flag lets `.` cross line breaks, since the piece and the error come as separate
  // events.
  expect(text).toMatch(/慢慢来.*没有得到可用的回答/s);
});

test('a slow answer gives signs of life from the tenth second on', async () => {
  vi.useFakeTimers();
  let say = (_: string) => {};
  const said = new Promise<string>(resolve => {
    say = resolve;
  });
  async function* pieces() {
    yield await said;
  }
  const answer = answerInPieces(pieces());
  await vi.advanceTimersByTimeAsync(10_000);
  const sent: string[] = [];
  const line: Line = { send: text => void sent.push(String(text)), end() {}, cut() {}, onEnd() {} };
  (await answer).begin(line);
  // The answer has begun with one sign, as ten seconds went by without a piece. These twenty bring
  // two more, so three stand before the piece.
  await vi.advanceTimersByTimeAsync(20_000);
  say('好');
  await vi.advanceTimersByTimeAsync(0);
  const beat = ': wait\n\n';
  const piece = 'data: {"choices":[{"delta":{"content":"好"}}]}\n\n';
  expect(sent).toEqual([beat, beat, beat, piece, 'data: [DONE]\n\n']);
});
