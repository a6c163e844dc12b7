import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { sharedItem, shareRequest, shareStart } from '../../tests/servers/share_request.ts';
import { sentForm, TestService } from '../../tests/servers/test_service.ts';
import { day } from '../service_clock.ts';

async function signUp(service: TestService): Promise<string> {
  const token = await service.signUp('anna@example.com', 'secret');
  await service.ask('POST /user/update/nickname', { nick_name: '小满' }, token);
  return token;
}

async function share(service: TestService, token: string, body = shareRequest()): Promise<string> {
  const answer = await service.ask('POST /share', body, token);
  return (answer.share as { share_token: string }).share_token;
}

async function open(service: TestService, page: string) {
  const response = await fetch(service.address + page);
  return { status: response.status, text: await response.text() };
}

test('the page and its file hold what the switches allow, and nothing else', async () => {
  await using service = await TestService.start();
  const token = await signUp(service);
  const hidden = {
    allow_save: false,
    allow_ics: false,
    show_location: false,
    show_notes: false,
    show_owner: false,
  };
  const secrets = { location: '东侧观景台', notes: '多带一件外套', owner: '小满', file: 'calendar.ics' };
  const table: readonly [object, readonly (keyof typeof secrets)[]][] = [
    [{}, []],
    [{ show_location: true }, ['location']],
    [{ show_notes: true }, ['notes']],
    [{ show_owner: true }, ['owner']],
    [{ allow_ics: true, show_notes: true }, ['notes', 'file']],
    [{ allow_save: true }, ['file']],
  ];
  for (const [allowed, shown] of table) {
    const name = await share(service, token, shareRequest({}, { ...hidden, ...allowed }));
    const page = await open(service, `/share?token=${name}`);
    const file = await open(service, `/share/calendar.ics?token=${name}`);
    expect(page.text).toMatch(/周末去山里.*五月初四.*看日出.*09:30 – 10:30/s);
    expect(file.status).toBe(shown.includes('file') ? 200 : 404);
    const found = (text: string) =>
      Object.entries(secrets).flatMap(([key, secret]) => (text.includes(secret) ? key : []));
    expect([allowed, found(page.text)]).toEqual([allowed, shown]);
    // Only the page says who has shared it.
    expect(found(file.text)).toEqual(shown.filter(key => key === 'notes' && file.status === 200));
    expect(page.text + file.text).not.toMatch(/约会|1767/);
  }
  const unnamed = await share(service, await service.signUp('bella@example.com', 'secret'));
  const { text } = await open(service, `/share?token=${unnamed}`);
  expect(text).toContain('<bdi>be***@example.com</bdi> 分享了');
});

test('who saves an item from two shares has it once, with its new time', async () => {
  await using service = await TestService.start();
  const token = await signUp(service);
  const fileWith = async (item: object) => {
    const name = await share(service, token, shareRequest({}, {}, [sharedItem(item)]));
    return (await open(service, `/share/calendar.ics?token=${name}`)).text;
  };
  // The second time the cloud has the item, which then has an id there.
  const files = [
    await fileWith({ uid: 'sunrise', id: 'sunrise' }),
    await fileWith({ uid: 'sunrise', id: '9', start_at_ms: shareStart + day, end_at_ms: shareStart + day }),
    await fileWith({ uid: 'sunset' }),
  ];
  const [first, second, other] = files.map(text => /^UID:(.*)$/m.exec(text)?.[1]);
  expect(second).toBe(first);
  expect(other).not.toBe(first);
});

test('days, nights and todos are told by the clock of whoever shares them', async () => {
  await using service = await TestService.start();
  const token = await signUp(service);
  const midnight = Date.UTC(2026, 11, 30, 5);
  const events = [
    sharedItem({ title: '滑雪', all_day: true, start_at_ms: midnight, end_at_ms: midnight + 2 * day }),
    sharedItem({
      title: '夜车',
      start_at_ms: midnight + 22.5 * 3_600_000,
      end_at_ms: midnight + 31 * 3_600_000,
    }),
    sharedItem({
      title: '买票',
      module_type: 'todo',
      start_at_ms: midnight - day,
      end_at_ms: midnight - day,
    }),
  ];
  const body = shareRequest({ time_zone: 'America/New_York' }, {}, events);
  const name = await share(service, token, body);
  const { text } = await open(service, `/share?token=${name}`);
  const words = text.replace(/<style>.*<\/style>|<[^>]+>/gs, ' ').replace(/\s+/g, ' ');
  expect(words).toContain('2026年12月29日 – 2027年1月1日 时间为纽约时间');
  expect(words).toContain('周二 29 冬月廿一 买票 待办 00:00');
  expect(words).toMatch(/滑雪 12月30日 – 2027年1月1日，共 3 天 .* 夜车 22:30 – 12月31日 07:00/);
  const file = await open(service, `/share/calendar.ics?token=${name}`);
  expect(file.text).toMatch(/DTSTART;VALUE=DATE:20261230\r\nDTEND;VALUE=DATE:20270102\r\nSUMMARY:滑雪/);
  expect(file.text).toContain('DTSTART;TZID=America/New_York:20261230T223000');
});

onEachDatabase(makeDatabase => {
  test('what is over, stopped or unknown is not named', async () => {
    const clock = new ManualClock(shareStart);
    await using service = await TestService.start({ clock, database: await makeDatabase() });
    const token = await signUp(service);
    const short = await share(service, token, shareRequest({ expires_at_ms: shareStart + day }));
    const long = await share(service, token, shareRequest({ title: '一直有效' }));
    clock.advance(1000);
    const stopped = await share(service, token, shareRequest({ title: '很快停止' }));
    const see = async (name: string) => {
      const { status, text } = await open(service, `/share?token=${name}`);
      const link = await service.ask(`POST /share/${name}/url-link?scene=app_share_success`);
      return [status, link.errcode, /看日出|小满|观景台/.test(text)];
    };
    const seen = [200, 0, true];
    expect([await see(short), await see(long), await see(stopped)]).toEqual([seen, seen, seen]);

    clock.advance(day);
    const center = String((await service.ask('POST /share/center', {}, token)).url_link);
    const list = await (await fetch(center)).text();
    expect(list.match(/(?<=<h2 class="name">).*?(?=<)/g)).toEqual(['很快停止', '一直有效']);
    const [, stop = ''] = /action="([^"]+)"/.exec(list) ?? [];
    const stopAddress = new URL(stop.replaceAll('&amp;', '&'), center);
    expect(await (await fetch(stopAddress, { method: 'POST' })).text()).not.toContain('很快停止');
    expect(await see(short)).toEqual([410, -1, false]);
    expect(await see(stopped)).toEqual([404, -1, false]);
    expect(await see('unknown')).toEqual([404, -1, false]);

    clock.advance(5 * 60_000);
    expect(await (await fetch(center)).text()).not.toContain('一直有效');
    await service.ask('POST /user/delete', { password: sentForm('secret') }, token);
    expect(await see(long)).toEqual([404, -1, false]);
  });
});

test('a share whose answer was lost is not there twice', async () => {
  await using service = await TestService.start();
  const token = await signUp(service);
  service.fault('lost', { path: '/share', times: 1 });
  await expect(share(service, token)).rejects.toThrow();
  const names = [await share(service, token, shareRequest({ expires_at_ms: Date.now() + day }))];
  await service.ask(`POST /share/${names[0]}/url-link`);
  names.push(await share(service, token));
  const center = String((await service.ask('POST /share/center', {}, token)).url_link);
  expect((await (await fetch(center)).text()).match(/<h2/g)).toHaveLength(2);
  for (const name of names) expect((await open(service, `/share?token=${name}`)).status).toBe(200);
});

test('an address says who can open it, and a code is drawn only for others', async () => {
  for (const [publicUrl, reach] of [
    [undefined, 'this_computer'],
    ['http://192.168.1.20:8470', 'this_network'],
    ['https://calendar.example.com/anna', 'everybody'],
  ] as const) {
    await using service = await TestService.start({ publicUrl });
    const name = await share(service, await signUp(service));
    const url_link = `${publicUrl ?? service.address}/share?token=${name}`;
    expect(await service.ask(`POST /share/${name}/url-link`)).toEqual({
      status: 200,
      errcode: 0,
      url_link,
      reach,
    });
    const code = await fetch(`${service.address}/1.0/share/${name}/wxacode?scene=app_share_success`);
    const isDrawn = reach !== 'this_computer';
    expect(code.headers.get('content-type')).toContain(isDrawn ? 'image/svg+xml' : 'application/json');
    expect(await code.text()).toContain(isDrawn ? '<svg' : '只能在这台电脑上打开');
  }
});

test('what no app sends is refused', async () => {
  await using service = await TestService.start();
  const token = await signUp(service);
  const refusals: readonly [object, number][] = [
    [{}, -20],
    [shareRequest({ snapshot: { events: [] } }), -20],
    [shareRequest({ snapshot: { events: ['x'] } }), -20],
    [shareRequest({ permissions: null }), -20],
    [shareRequest({ expires_at_ms: 1 }), -1],
    [shareRequest({}, {}, [sharedItem({ start_at_ms: 1e15 })]), -1],
    [shareRequest({}, {}, [sharedItem({ start_at_ms: null })]), -1],
    [shareRequest({}, {}, Array(1001).fill(sharedItem())), -1],
    [shareRequest({}, {}, [sharedItem({ description: '长'.repeat(2_000_000) })]), -1],
  ];
  for (const [body, errcode] of refusals) {
    expect(await service.ask('POST /share', body, token)).toMatchObject({ status: 200, errcode });
  }
  expect(await service.ask('POST /share', shareRequest())).toMatchObject({ status: 401 });
  const odd = sharedItem({ title: '\ud83d', color: {}, module_type: '__proto__' });
  const name = await share(service, token, shareRequest({}, {}, [odd]));
  expect((await open(service, `/share?token=${name}`)).status).toBe(200);
});
