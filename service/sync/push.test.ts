/*
 * Pushes rows through TestSync, for each database that onEachDatabase offers, and checks what is
 * stored, what is refused and which cursor comes back. Two devices of one user share a server
 * whose clock is moved by hand. For most kinds a device may not push while another device's
 * changes are unseen by it. Many calls of rowsOf are therefore there to let the next push through,
 * not just to compare rows, and cannot be left out or moved.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { type Answer, type TestDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { codes } from './kinds.ts';

/**
 * Ids come from the clock in milliseconds, row times are in seconds: the first row has id start,
 * and its kind is then at second + 1.
 */
const start = Date.UTC(2026, 0, 1);
const second = start / 1000;
/**
 * The letters are needed: a test sends this in upper case and expects a refusal, and digits alone
 * would come out the same.
 */
const uuid = 'aaaaaaaa-1111-4111-8111-111111111111';

/**
 * An id of 0 means that the row has none yet. The fields of more go last, so they can replace id
 * or is_delete. A string is sent as it is, which lets a test send broken JSON.
 */
function item(client_id: string, data: object | string, more: object = {}) {
  return {
    id: 0,
    client_id,
    is_delete: 0,
    data: typeof data === 'string' ? data : JSON.stringify(data),
    ...more,
  };
}

const deletion = (id: number, data = '') => item('', data, { id, is_delete: 1 });

/**
 * A refusal has no synced_id_list, so this throws there, and the test stops at the push that was
 * refused.
 */
function idOf(answer: Answer): number {
  return (answer.synced_id_list as number[])[0] ?? 0;
}

/** All there is of a kind, by id. The device has seen it then. */
async function rowsOf(device: TestDevice, name: string) {
  const ask = (cursor: unknown) => device.pull({ [`${name}_last_server_time`]: cursor });
  const answer = await ask(0);
  // The server goes by the cursor a device sends, not by the one it was last given, so the new
  // cursor is sent back. Without this a push with cursor 0 would still get errcode -21.
  await ask(answer[`${name}_last_server_time`]);
  const rows = answer[`${name}_list`] as { id: number; data: string; is_delete: number }[];
  // Deleted rows are wrapped, so that they differ from live ones with the same data.
  return Object.fromEntries(
    rows.map(({ id, data, is_delete }) => [id, is_delete ? { deleted: JSON.parse(data) } : JSON.parse(data)]),
  );
}

onEachDatabase(makeDatabase => {
  async function open(): Promise<readonly [TestDevice, TestDevice, ManualClock]> {
    const clock = new ManualClock(start);
    const sync = await TestSync.open(await makeDatabase(), clock);
    onTestFinished(() => sync[Symbol.asyncDispose]());
    const [a, b] = await sync.addUser(2);
    return [a as TestDevice, b as TestDevice, clock];
  }

  test('whoever has not seen all pulls first, and no cursor passes over what is to be pulled', async () => {
    const [a, b, clock] = await open();
    const first = await a.push(codes.todo, 0, item('a', { title: 'Milk' }));
    expect(first).toEqual({ synced_id_list: [start], client_id_list: ['a'], last_server_time: 0 });
    // Neither its own rows nor another kind are a reason.
    expect(await a.push(codes.todo, 0, item('b', {}))).toMatchObject({ client_id_list: ['b'] });
    expect(await b.push(codes.course, 0, item('x', {}))).toMatchObject({ client_id_list: ['x'] });

    expect(await b.push(codes.todo, 0, item('c', {}))).toEqual({ errcode: -21 });
    expect(await b.pull({ todo_last_server_time: 0 })).toMatchObject({ todo_last_server_time: second + 2 });
    // That answer may have been lost.
    expect(await b.push(codes.todo, 0, item('c', {}))).toEqual({ errcode: -21 });
    await b.pull({ todo_last_server_time: second + 2 });
    // The device holds the rows, but cannot apply them yet.
    expect(await b.push(codes.todo, second, item('c', {}))).toMatchObject({ last_server_time: second });
    // Cycle data is pushed right after it was fetched.
    await a.push(codes.cycle, 0, item('day:1', {}));
    expect(await b.push(codes.cycle, 0, item('day:2', {}))).toEqual({ errcode: -21 });
    await b.pull({ cycle_last_server_time: 0 });
    expect(await b.push(codes.cycle, 0, item('day:2', {}))).toMatchObject({ client_id_list: ['day:2'] });
    clock.advance(5000);
    // The cursor is the time of b's own last row, so nothing unseen lies between, and it may move
    // on to the new row at second + 5.
    expect(await b.push(codes.todo, second + 3, item('d', {}))).toMatchObject({
      last_server_time: second + 5,
    });
    expect(await b.push(codes.todo, second + 5, item('d', { title: 'Tea' }))).toMatchObject({
      last_server_time: second + 5,
    });
  });

  test('what is created again is there once, also when it was changed or deleted meanwhile', async () => {
    const [a, b] = await open();
    for (const kind of [
      { name: 'todo', code: codes.todo },
      { name: 'arrange', code: codes.arrange },
    ]) {
      // This creation is sent three times under one id. The first repeat finds the row changed and
      // must leave Tea alone; the second finds it deleted and brings it back as Milk.
      const create = item('1', { title: 'Milk' });
      const id = idOf(await a.push(kind.code, 0, create));
      await rowsOf(b, kind.name);
      await b.push(kind.code, 0, item('1', { title: 'Tea' }, { id }));
      await rowsOf(a, kind.name);
      expect(idOf(await a.push(kind.code, 0, create))).toBe(id);
      expect(await rowsOf(b, kind.name)).toEqual({ [id]: { title: 'Tea' } });
      await b.push(kind.code, 0, deletion(id));
      await rowsOf(a, kind.name);
      expect(idOf(await a.push(kind.code, 0, create))).toBe(id);
      expect(await rowsOf(b, kind.name)).toEqual({ [id]: { title: 'Milk' } });
    }
  });

  test('a request that was given up and comes after the next one takes nothing back', async () => {
    const [a, b] = await open();
    const id = idOf(await a.pushAt(1000, codes.todo, item('a', { title: 'Milk' })));
    // The first argument is the time by the device's own clock. After 3000 the request of 2000 is
    // late and is refused, so Oat milk does not replace Tea.
    await a.pushAt(3000, codes.todo, item('a', { title: 'Tea' }, { id }));
    const late = await a.pushAt(2000, codes.todo, item('a', { title: 'Oat milk' }, { id }));
    expect(late).toEqual({ errcode: -21 });
    expect(await rowsOf(b, 'todo')).toEqual({ [id]: { title: 'Tea' } });
    // Each device goes by its own clock, and kinds do not wait for one another.
    expect(await b.pushAt(1, codes.todo, item('b', {}))).toMatchObject({ client_id_list: ['b'] });
    expect(await a.pushAt(2000, codes.course, item('x', {}))).toMatchObject({ client_id_list: ['x'] });
  });

  test('two devices share the todo list "inbox", but each has a shift plan 1', async () => {
    const [a, b] = await open();
    const [inbox, plan] = [item('inbox', { color: 1 }), item('1', { title: 'Early' })];
    const [list, first] = [
      idOf(await a.push(codes.todoList, 0, inbox)),
      idOf(await a.push(codes.arrange, 0, plan)),
    ];
    await Promise.all([rowsOf(b, 'todo_list'), rowsOf(b, 'arrange')]);
    expect(idOf(await b.push(codes.todoList, 0, item('inbox', { color: 2 })))).toBe(list);
    const second = idOf(await b.push(codes.arrange, 0, item('1', { title: 'Late' })));
    expect(await rowsOf(a, 'todo_list')).toEqual({ [list]: { color: 2 } });
    expect(await rowsOf(a, 'arrange')).toEqual({ [first]: { title: 'Early' }, [second]: { title: 'Late' } });
  });

  test('a category of records that was renamed leaves its name to a new one', async () => {
    const [a] = await open();
    const id = idOf(await a.push(codes.recordCategory, 0, item('Run', { name: 'Run' })));
    const renamed = item('Walk', { name: 'Walk' }, { id });
    // The new Run stands before the rename in this push, yet must not be matched with the row that
    // has that client id until now. It gets a new id, while the old row keeps its own and is found
    // as Walk from then on.
    const both = await a.push(codes.recordCategory, 0, item('Run', { name: 'Run', color: 1 }), renamed);
    expect(both).toMatchObject({ synced_id_list: [expect.any(Number), id], client_id_list: ['Run', 'Walk'] });
    expect(idOf(both)).not.toBe(id);
    expect(idOf(await a.push(codes.recordCategory, 0, item('Walk', { name: 'Walk', color: 2 })))).toBe(id);
  });

  test('what is deleted stays as a mark, and comes back with the next change of it', async () => {
    const [a] = await open();
    const todo = idOf(await a.push(codes.todo, 0, item('a', { title: 'Milk' })));
    const list = idOf(await a.push(codes.todoList, 0, item('b', { name: 'Home' })));
    // An id from before the database was replaced by an older copy.
    const unknown = todo - 1000;
    for (const _ of ['first', 'again']) {
      expect(await a.push(codes.todo, 0, deletion(todo), deletion(unknown, '{"a":1}'))).toMatchObject({
        synced_id_list: [todo, unknown],
      });
      expect(idOf(await a.push(codes.todoList, 0, deletion(list)))).toBe(list);
    }
    expect(await rowsOf(a, 'todo')).toEqual({ [todo]: { deleted: {} }, [unknown]: { deleted: { a: 1 } } });
    expect(await rowsOf(a, 'todo_list')).toEqual({ [list]: { deleted: { name: 'Home' } } });
    await a.push(
      codes.todo,
      0,
      item('a', { title: 'Tea' }, { id: todo }),
      item('c', {}, { id: todo - 2000 }),
    );
    expect(await rowsOf(a, 'todo')).toMatchObject({ [todo]: { title: 'Tea' }, [todo - 2000]: {} });
  });

  test('many large rows change together, though they are not all held at once', async () => {
    const [a, b] = await open();
    const ids: number[] = [];
    const text = 'x'.repeat(11_000_000);
    for (const name of ['a', 'b', 'c']) ids.push(idOf(await a.push(codes.note, 0, item(name, { text }))));
    const { note_last_server_time: cursor } = await a.pull({ note_last_server_time: second + 3 });
    // The three texts have 33 million characters together. The cursor goes from second + 3 to
    // second + 6 and must cover all three deletions, or the next pull would bring some of them
    // again.
    const changed = await a.push(codes.note, Number(cursor), ...ids.map(id => deletion(id)));
    expect(changed).toMatchObject({ synced_id_list: ids, last_server_time: second + 6 });
    expect(await a.pull({ note_last_server_time: changed.last_server_time })).toMatchObject({
      note_list: [],
    });
    expect(Object.values(await rowsOf(b, 'note'))).toEqual(Array(3).fill({ deleted: {} }));
  });

  test('events go with their calendar, and one that comes later has none', async () => {
    const [a, b] = await open();
    const calendar = idOf(await a.push(codes.category, 0, item('work', { name: 'Work' })));
    const other = idOf(await a.push(codes.category, 0, item('home', { name: 'Home' })));
    // The calendar is given as a number for one event and as text for the other, and the stored
    // data keeps the form that was sent.
    const event = (rss_id: unknown) => item(`of ${rss_id}`, { title: 'Lunch', rss_id });
    const [gone, kept] = [
      await a.push(codes.event, 0, event(calendar)),
      await a.push(codes.event, 0, event(`${other}`)),
    ];
    await rowsOf(b, 'event');
    await a.push(codes.category, 0, deletion(calendar));
    // Deleting the calendar has changed an event too, so b has something unseen here although no
    // event was pushed since its pull.
    expect(await b.push(codes.event, 0, event(0))).toEqual({ errcode: -21 });
    expect(await rowsOf(b, 'event')).toEqual({
      [idOf(gone)]: { deleted: { title: 'Lunch', rss_id: calendar } },
      [idOf(kept)]: { title: 'Lunch', rss_id: `${other}` },
    });
    const cursor = second + 100;
    const late = await b.push(codes.event, cursor, item('late', { title: 'Tea', rss_id: calendar }));
    // The stored event differs from the one b sent, as its calendar is gone. A cursor that had
    // moved past the row would keep b from ever hearing of that.
    expect(late.last_server_time).toBe(cursor);
    expect(await rowsOf(b, 'event')).toMatchObject({ [idOf(late)]: { title: 'Tea', rss_id: 0 } });
  });

  test('what was put into a calendar unseen by whoever deletes it stays, without one', async () => {
    const [a, b] = await open();
    // The first round names the events that the device knew of, the second names none. The value
    // is also part of the client ids, which keeps the rows of the two rounds apart.
    for (const deleted_parts of [['seen'], null]) {
      const calendar = idOf(
        await a.push(codes.category, 0, item(`sport ${deleted_parts}`, { name: 'Sport' })),
      );
      const event = (title: string) => item(`${title} ${deleted_parts}`, { title, rss_id: calendar });
      const seen = idOf(await a.push(codes.event, second + 100, event('Run')));
      await rowsOf(b, 'event');
      const unseen = idOf(await b.push(codes.event, 0, event('Swim')));
      // An earlier app names nothing; this one has pulled since it has deleted the calendar.
      if (deleted_parts) await rowsOf(a, 'event');
      // In the first round a has pulled Swim but does not name it, so it stays. In the second null
      // adds no field, and Swim stays because a has not pulled it.
      const parts = deleted_parts && { deleted_parts: [seen] };
      const answer = await a.push(codes.category, second + 100, { ...deletion(calendar), ...parts });
      // The cursor stays, so that the device looks for them.
      expect(answer.last_server_time).toBe(second + 100);
      expect(await rowsOf(a, 'event')).toMatchObject({
        [seen]: { deleted: { title: 'Run' } },
        [unseen]: { title: 'Swim', rss_id: 0 },
      });
    }
  });

  test('a todo that two devices have ticked is one record', async () => {
    const [a, b] = await open();
    const record = (client_id: string, note: string) =>
      item(client_id, { todo_occurrence_key: 'milk 1 May', note });
    const id = idOf(await a.push(codes.record, 0, record('12', 'A')));
    await rowsOf(b, 'record');
    // Record 7 has the key of the record that a made, so it gets that id, and the answer brings
    // the stored row, with note A instead of B. Record 8 has the same key in the same push but
    // becomes a row of its own, as does 9 without a key: three rows in all.
    const answer = await b.push(codes.record, 0, record('7', 'B'), record('8', 'C'), item('9', {}));
    expect(answer).toMatchObject({ synced_id_list: [id, expect.any(Number), expect.any(Number)] });
    expect(answer.linked_record_rows).toEqual({ 7: { id, data: record('12', 'A').data, is_delete: 0 } });
    expect(Object.keys(await rowsOf(a, 'record'))).toHaveLength(3);
  });

  test('a note changes its group only where the user has moved it', async () => {
    const [a] = await open();
    const note = (text: string, groupUuid: string | undefined, more: object) =>
      item('1', { text, groupUuid }, more);
    const id = idOf(await a.push(codes.note, 0, note('one', 'work', {})));
    // The answer tells the device which group the note is really in. A groupUuid that is left out,
    // or sent without being named in changed_fields, leaves it in work; the text changes all the
    // same.
    const bindings = async (...sent: Parameters<typeof note>) => {
      const answer = await a.push(codes.note, 0, note(...sent));
      expect(answer).toMatchObject({ note_group_schema_version: 2, note_group_membership_mode: 'note' });
      return answer.note_group_bindings;
    };
    expect(await bindings('two', undefined, { id })).toEqual([{ id, groupUuid: 'work' }]);
    expect(await bindings('three', 'home', { id })).toEqual([{ id, groupUuid: 'work' }]);
    expect(await rowsOf(a, 'note')).toEqual({ [id]: { text: 'three', groupUuid: 'work' } });
    expect(await bindings('four', 'home', { id, changed_fields: ['groupUuid'] })).toEqual([
      { id, groupUuid: 'home' },
    ]);
  });

  test('of a group each device changes only what its user has changed', async () => {
    const [a, b] = await open();
    const common = { schema_version: 1, entity_type: 'group', uuid };
    // Names exactly the given fields as changed. base_revision and changed_fields only steer the
    // push and are not part of the stored data.
    const group = (changed: object, more: object = {}) =>
      item(
        `group:${uuid}`,
        { ...common, ...changed, base_revision: 0, changed_fields: Object.keys(changed) },
        more,
      );
    const made = await a.push(codes.recordTag, 0, group({ name: 'Sport', color: 1, operation_id: 'a' }));
    const id = idOf(made);
    expect(made).toMatchObject({
      record_tag_schema_version: 2,
      record_tag_membership_mode: 'record_category',
      record_tag_color_supported: true,
      record_tag_default_color_supported: true,
      record_tag_default_name_supported: true,
    });
    // The device need not pull first: the answer brings what it lacks.
    const data = item('', {
      ...common,
      name: 'Old',
      color: 2,
      operation_id: 'b',
      changed_fields: ['color'],
    }).data;
    // The name Old is sent but not named as changed, so Sport stays and only the color becomes 2.
    // The operation_id is taken over without being named.
    const changed = await b.push(codes.recordTag, 0, { ...group({}), id, data });
    const [row] = changed.record_tag_changes as [{ id: number; data: string; update_time: number }];
    expect(JSON.parse(row.data)).toEqual({ ...common, name: 'Sport', color: 2, operation_id: 'b' });
    expect(row).toMatchObject({ id, update_time: changed.last_server_time });
    await a.push(codes.recordTag, 0, group({ operation_id: 'c' }, { id, is_delete: 1 }));
    await b.push(codes.recordTag, 0, group({ name: 'Sports', operation_id: 'd' }, { id }));
    expect(await rowsOf(b, 'record_tag')).toEqual({
      [id]: { deleted: { ...common, name: 'Sport', color: 2, operation_id: 'c' } },
    });
  });

  test('what can never be stored is refused, with all that came with it', async () => {
    const [a] = await open();
    const id = idOf(await a.push(codes.todo, 0, item('a', {})));
    const group = { schema_version: 1, entity_type: 'group', uuid };
    const defaults = { schema_version: 1, entity_type: 'defaults', color: 0xff000000 };
    const refusals: readonly [number, readonly object[]][] = [
      [codes.todo, Array.from({ length: 51 }, (_, index) => item(`${index}`, {}))],
      [codes.todo, [item('b', '{"title":')]],
      [codes.todo, [item('b', '')]],
      [codes.todo, [item('', {})]],
      [codes.todo, [item('b', {}, { id: 'b' })]],
      [codes.todo, [item('b', {}, { is_delete: 1 })]],
      [codes.todo, [item('b', `"${'x'.repeat(16_000_000)}"`)]],
      [codes.todo, [item('a', {}, { id }), item('b', {}, { id: `${id}` })]],
      [codes.todo, [item('b', {}, { id: 2 * id })]],
      [codes.course, [item('a', {}, { id })]],
      [codes.noteGroup, [item('b', { ...group, schema_version: 2 })]],
      [codes.noteGroup, [item('b', { ...group, uuid: uuid.toUpperCase() })]],
      [codes.noteGroup, [item('b', { ...group, entity_type: 'membership', note_remote_id: 0 })]],
      [codes.noteGroup, [item('b', { ...defaults, color: 0xffffff })]],
    ];
    for (const [kind, items] of refusals) {
      // An item of its own goes first in each push, so that the last two checks can tell whether
      // anything before the refused one was kept.
      const answer = await a.push(kind, 0, item('new', { ...defaults }), ...items);
      // The item is compared with itself so that a failure shows which case it was.
      expect([items[0], answer]).toEqual([items[0], { errcode: -20 }]);
    }
    expect(await a.push(3, 0, item('b', {}))).toEqual({ errcode: -19 });
    expect(await a.push(codes.todo, second + 100_000, item('b', {}))).toEqual({ errcode: -1 });
    expect(Object.keys(await rowsOf(a, 'todo'))).toEqual([`${id}`]);
    expect(await rowsOf(a, 'note_group')).toEqual({});
  });
});
