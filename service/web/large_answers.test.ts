import { expect, test } from 'vitest';
import { TestService } from '../../tests/servers/test_service.ts';
import { codes } from '../sync/kinds.ts';

const email = 'anna@example.com';

test('what is too much to be held at once arrives whole, also with many devices at a time', async () => {
  await using service = await TestService.start();
  const token = await service.signUp(email, 'secret');
  const texts = Array.from({ length: 6 }, (_, index) => JSON.stringify({ text: `${index}`.repeat(700_000) }));
  for (const [index, data] of texts.entries()) {
    const item = { id: 0, client_id: `${index}`, is_delete: 0, data };
    const push = `POST /sync/push?data_type=${codes.note}&last_server_time=0`;
    expect(await service.ask(push, { data: [item] }, token)).toMatchObject({ errcode: 0 });
  }
  // Tests of faults need each answer whole.
  await service.restart({ faults: false });
  const pull = () => service.ask('GET /sync/batch_pull', { note_last_server_time: 0 }, token);
  for (const answer of await Promise.all(Array.from({ length: 8 }, pull))) {
    expect(answer).toMatchObject({ errcode: 0, note_last_server_time: expect.any(Number) });
    expect((answer.note_list as { data: string }[]).map(({ data }) => data)).toEqual(texts);
  }
});

test('an account keeps no more than it may, and deleting makes room', async () => {
  await using service = await TestService.start({ accountSize: 3_000_000 });
  const token = await service.signUp(email, 'secret');
  const push = (item: object) =>
    service.ask(`POST /sync/push?data_type=${codes.note}&last_server_time=0`, { data: [item] }, token);
  const data = JSON.stringify({ text: 'x'.repeat(1_200_000) });
  const note = (client_id: string) => ({ id: 0, client_id, is_delete: 0, data });
  const first = await push(note('1'));
  expect([first.errcode, (await push(note('2'))).errcode]).toEqual([0, 0]);
  expect(await push(note('3'))).toMatchObject({ errcode: -30, errmsg: expect.stringContaining('空间已满') });
  const [id] = first.synced_id_list as number[];
  const wide = { id, client_id: '1', is_delete: 1, data: '', user_data: data };
  expect(await push(wide)).toMatchObject({ errcode: -30 });
  const back = `POST /sync/return?data_type=${codes.note}&last_server_time=1&era=1`;
  expect(await service.ask(back, { data: [{ ...note('3'), id: 3 }] }, token)).toMatchObject({ errcode: -30 });
  // A request that does not say how long it is.
  const body = new Blob([JSON.stringify({ data: [note('3')] })]).stream();
  const headers = { authorization: `Bearer ${token}`, connection: 'close' };
  const address = `${service.address}/1.0/sync/push?data_type=${codes.note}&last_server_time=0`;
  const request = { method: 'POST', headers, body, duplex: 'half' } as RequestInit;
  expect(await (await fetch(address, request)).json()).toMatchObject({ errcode: -30 });
  expect(await push({ id, client_id: '1', is_delete: 1, data: '' })).toMatchObject({ errcode: 0 });
  expect(await push(note('3'))).toMatchObject({ errcode: 0 });
});

test('a monitor may ask for no more than the head of a page', async () => {
  await using service = await TestService.start();
  const [page, head] = await Promise.all(
    ['GET', 'HEAD'].map(method =>
      fetch(`${service.address}/share?token=x`, { method, headers: { connection: 'close' } }),
    ),
  );
  expect(head?.headers.get('content-type')).toBe(page?.headers.get('content-type'));
  expect(await head?.text()).toBe('');
});
