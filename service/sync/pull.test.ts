/*
 * Runs pulls against a TestSync server, for each database that onEachDatabase offers, and checks
 * what cursors and page marks hand out. Expected times can be written as second plus a number,
 * since the clock is set by hand. Rows go in through push, mostly from one device, and another
 * reads them back, sending the cursor or page mark of an earlier answer. Steps within a test
 * depend on their order, as a push gives its kind a later time.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { type Answer, type TestDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { codes } from './kinds.ts';

const start = Date.UTC(2026, 0, 1);
/**
 * Cursors count seconds. While the clock stands still a push takes the next second, so the first
 * one of a kind is at second + 1.
 */
const second = start / 1000;

/**
 * Creates count rows in one push and gives back their ids in order. Callers that push a kind again
 * from the same device must move from on, as a client id sent twice means the same row.
 */
async function push(device: TestDevice, kind: number, from: number, count: number, text = '') {
  const items = Array.from({ length: count }, (_, index) => ({
    id: 0,
    client_id: `${from + index}`,
    is_delete: 0,
    data: JSON.stringify({ text }),
  }));
  return (await device.push(kind, 0, ...items)).synced_id_list as number[];
}

onEachDatabase(makeDatabase => {
  // The first two devices belong to one user, the third to another. The server is closed when the
  // calling test ends, also when it fails.
  async function open(): Promise<readonly TestDevice[]> {
    const sync = await TestSync.open(await makeDatabase(), new ManualClock(start));
    onTestFinished(() => sync[Symbol.asyncDispose]());
    return [...(await sync.addUser(2)), ...(await sync.addUser(1))];
  }

  test('a long list comes in pages, and what changes meanwhile is not missed', async () => {
    const [a, b] = (await open()) as [TestDevice, TestDevice];
    const ids: number[] = [];
    // The 550 rows lie at second + 1 to second + 11, one time for each batch, so a page of 500
    // ends with the tenth batch.
    for (let batch = 0; batch < 11; batch++) ids.push(...(await push(a, codes.todo, batch * 50, 50)));
    const ask = { pull_pages: 1, todo_last_server_time: 0, recover_deleted_2: 1 };
    const first = await b.pull({ ...ask, course_last_server_time: 0 });
    const clock = second + 11;
    // The page mark holds the cursor, second + 11, then the place of the last row given: its time,
    // second + 10, and its id.
    expect(first).toMatchObject({
      todo_list: { length: 500 },
      todo_last_server_time: clock,
      todo_list_page: `${clock}.${clock - 1}.${ids[499]}`,
      recover_deleted_2: true,
      course_list: [],
      course_list_page: '',
    });
    // All that was still to come has moved to the end.
    const changed = ids.slice(500).map(id => ({ id, client_id: '', is_delete: 0, data: '{"text":"new"}' }));
    await a.push(codes.todo, 0, ...changed);
    // The page goes on after ids[499] and finds the 50 rows at their later time. It repeats the
    // cursor of the first page, so a normal pull from there brings them once more.
    const next = await b.pull({ ...ask, pull_page: first.todo_list_page });
    expect(next).toMatchObject({ todo_last_server_time: clock, todo_list_page: '', recover_deleted_2: true });
    expect((next.todo_list as { id: number }[]).map(({ id }) => id)).toEqual(ids.slice(500));
    expect(await b.pull({ todo_last_server_time: 0 })).toMatchObject({ todo_list: { length: 550 } });
    expect(await b.pull({ todo_last_server_time: clock })).toMatchObject({ todo_list: { length: 50 } });

    await push(a, codes.note, 0, 5, 'x'.repeat(300_000));
    // Size ends a page too: three texts of 300,000 characters fit, a fourth does not.
    const large = await b.pull({ pull_pages: 1, note_last_server_time: 0 });
    expect(large.note_list).toHaveLength(3);
    // A page mark needs a clock, a time and an id; here the id is missing, so readPage refuses it.
    expect(await b.pull({ pull_pages: 1, note_last_server_time: 0, pull_page: '1.2' })).toEqual({
      errcode: -1,
    });
  });

  test('a clock that was ahead, and is set right, keeps nobody out', async () => {
    const clock = new ManualClock(start + 30 * 86_400_000);
    const sync = await TestSync.open(await makeDatabase(), clock);
    onTestFinished(() => sync[Symbol.asyncDispose]());
    const [a] = (await sync.addUser(1)) as [TestDevice];
    const [id] = await push(a, codes.todo, 1, 1);
    // The row was stored 30 days ahead. The server must still accept the cursor it hands out now,
    // while one a further 100 days ahead is refused.
    clock.instant = start;
    const cursor = (await a.pull({ todo_last_server_time: 0 })).todo_last_server_time as number;
    const change = { id: id as number, client_id: '1', is_delete: 0, data: '{"text":"new"}' };
    expect(await a.push(codes.todo, cursor, change)).toMatchObject({ synced_id_list: [id] });
    expect(await a.pull({ todo_last_server_time: cursor + 100 * 86_400 })).toEqual({ errcode: -1 });
  });

  test('each kind says what it knows', async () => {
    const [a] = (await open()) as [TestDevice];
    await push(a, codes.category, 0, 2);
    await push(a, codes.course, 0, 2);
    const cursor = second + 1;
    const marks = {
      schema_version: 2,
      color_supported: true,
      default_color_supported: true,
      default_name_supported: true,
      max_create_depth: 1,
    };
    const answers: readonly [object, Answer][] = [
      [{ category_last_server_time: cursor }, { category_list: [] }],
      [
        { category_last_server_time: cursor, verify_calendar_catalog: 1 },
        { category_list: { length: 2 }, calendar_catalog_complete: true },
      ],
      [
        { course_last_server_time: cursor, verify_course_identities: 1 },
        { course_list: { length: 2 }, course_identities_complete: true },
      ],
      [{ todo_tag_last_server_time: 0 }, { todo_tag_list: [], todo_catalog_tombstones_version: 1 }],
      [
        { record_group_last_server_time: 0 },
        Object.fromEntries(Object.entries(marks).map(([name, value]) => [`record_group_${name}`, value])),
      ],
      // The database was replaced by an older copy.
      [{ todo_last_server_time: second + 500 }, { todo_last_server_time: second + 500 }],
      [{ todo_last_server_time: 0 }, { todo_last_server_time: second + 500 }],
      [{ todo_last_server_time: second + 100_000 }, { errcode: -1 }],
    ];
    for (const [query, expected] of answers) expect(await a.pull(query)).toMatchObject(expected);
    expect(await a.pull({ todo_last_server_time: 0 })).not.toHaveProperty('todo_list_page');
    // The new row must come after second + 500 although the clock still stands at start, or a
    // device with that cursor would never get it.
    await push(a, codes.todo, 0, 1);
    expect(await a.pull({ todo_last_server_time: second + 500 })).toMatchObject({ todo_list: { length: 1 } });
  });

  test('a session has 400 requests in ten seconds', async () => {
    const [a, b] = (await open()) as [TestDevice, TestDevice];
    // All 400 requests fall into the same ten seconds, as the clock does not move. The count
    // belongs to the session, so b is still answered although it has the same user.
    await Promise.all(Array.from({ length: 400 }, () => a.pull({})));
    expect(await a.pull({})).toEqual({ errcode: -26 });
    expect(await b.pull({})).toEqual({});
  });

  test('no cursor passes over a row of a push that is under way', async () => {
    const [a, b] = (await open()) as [TestDevice, TestDevice];
    const found = new Set<number>();
    let cursor = 0;
    // Pulls go on from the highest cursor so far. A row that became readable only after a cursor
    // had reached its time would be missing from found for good.
    const pull = async () => {
      const answer = await b.pull({ note_group_last_server_time: cursor });
      for (const { id } of answer.note_group_list as { id: number }[]) found.add(id);
      cursor = Math.max(cursor, Number(answer.note_group_last_server_time));
    };
    const group = (index: number) => {
      const uuid = `${10_000_000 + index}-1111-4111-8111-111111111111`;
      const data = JSON.stringify({ schema_version: 1, entity_type: 'group', uuid });
      return { id: 0, client_id: uuid, is_delete: 0, data };
    };
    // Several at a time: from both devices, and from the same one.
    const pushes = Array.from({ length: 40 }, (_, index) =>
      (index % 3 ? a : b).push(codes.noteGroup, 0, group(index)),
    );
    // These pulls run one after another while the pushes are under way; the one after both have
    // ended picks up the rest.
    const pulls = (async () => {
      for (let index = 0; index < 20; index++) await pull();
    })();
    const answers = await Promise.all(pushes);
    await pulls;
    await pull();
    const ids = answers.map(({ synced_id_list }) => (synced_id_list as number[])[0]);
    expect(new Set(ids).size).toBe(40);
    expect([...found].sort()).toEqual(ids.sort());
  });

  test("another user's ids are as unknown as any other", async () => {
    const [a, , other] = (await open()) as [TestDevice, TestDevice, TestDevice];
    const [id = 0] = await push(a, codes.note, 0, 1, 'secret');
    const [calendar = 0] = await push(a, codes.category, 0, 1, 'secret');
    const data = JSON.stringify({ rss_id: calendar });
    const answers = [
      await other.push(codes.note, 0, { id, client_id: '1', is_delete: 0, data: '{}' }),
      await other.push(codes.event, 0, { id: 0, client_id: '1', is_delete: 0, data }),
      await other.push(codes.category, 0, { id: calendar, client_id: '1', is_delete: 1, data: '' }),
      await other.pull({ note_last_server_time: 0, event_last_server_time: 0, pull_page: `1.1.${id - 1}` }),
      await other.pull({ note_last_server_time: 0, event_last_server_time: 0, category_last_server_time: 0 }),
    ];
    // Neither a refusal nor a list may hold the text of the other user. The pull by a then shows
    // that its rows were not changed or deleted either.
    expect(JSON.stringify(answers)).not.toContain('secret');
    expect(await a.pull({ note_last_server_time: 0, category_last_server_time: 0 })).toMatchObject({
      note_list: [{ id, data: '{"text":"secret"}', is_delete: 0 }],
      category_list: [{ id: calendar, is_delete: 0 }],
    });
  });
});
