/*
 * Follows reminders from the report of a device to the mail, with a clock that moves only by hand.
 * The tests for each database begin with two devices of one user and read through mailedAfter
 * which mails a stretch of time brings. Order matters in them: what a device has pushed, pulled or
 * reported before the clock moves decides what is told. The last two tests do without this setup:
 * one asks a whole service for told_until, the other calls reminderMail directly.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { type TestDevice, TestSync } from '../../tests/servers/test_sync.ts';
import { hour, minute } from '../service_clock.ts';
import { codes } from '../sync/kinds.ts';
import { reminderMail } from './reminder_text.ts';

/**
 * 01:00 in UTC is 09:00 by the clock of the devices, so due is 09:10, as the subjects below say.
 */
const start = Date.UTC(2026, 0, 5, 1);
const due = start + 10 * minute;

/** A reminder of the todo "milk" or another item. */
const row = (fields: object = {}) => ({
  client_id: 'milk',
  item_type: 'todo',
  title: 'Milk',
  trigger_time: due,
  ...fields,
});
const item = (id: number, text = 'Milk', fields: object = {}) => ({
  id,
  client_id: 'milk',
  is_delete: 0,
  data: JSON.stringify({ text }),
  ...fields,
});

onEachDatabase(makeDatabase => {
  async function open() {
    const clock = new ManualClock(start);
    const sync = await TestSync.open(await makeDatabase(), clock);
    onTestFinished(() => sync[Symbol.asyncDispose]());
    const [a, b] = (await sync.addUser(2)) as [TestDevice, TestDevice];
    // Takes the mails out as it reads them, so each call returns only what has come since the call
    // before.
    const mailedAfter = async (milliseconds: number) => {
      clock.advance(milliseconds);
      await sync.sendReminders();
      return sync.mails.splice(0).map(({ subject }) => subject);
    };
    return { sync, a, b, mailedAfter };
  }

  /** Both devices know the todo and have reported it. */
  async function openShared() {
    const all = await open();
    const { a, b } = all;
    // This report comes before the push, so it names no row. The other device reports later by id
    // and cursor and under a name of its own, so only the row ties the two together.
    await a.report(row());
    const [id = 0] = (await a.push(codes.todo, 0, item(0))).synced_id_list as number[];
    // A report is refused when the row is newer than its cursor, unless the device is known to
    // have seen it. The pull gives the cursor with which the report of the second device passes.
    const cursor = Number((await b.pull({ todo_last_server_time: 0 })).todo_last_server_time);
    const synced = { source_id: id, source_cursor: cursor };
    expect(await b.report(row({ ...synced, client_id: 'another name' }))).toMatchObject({
      data: [{ client_id: 'another name', trigger_time: due, status: 'ok' }],
    });
    return { ...all, id, cursor, synced };
  }

  test('one mail for an item and time, however many devices know it, and whoever reports late', async () => {
    const { a, b, synced, mailedAfter } = await openShared();
    expect(await mailedAfter(9 * minute)).toEqual([]);
    expect(await mailedAfter(minute)).toEqual(['Milk']);
    // Reporting again deletes only what was not told. The told rows stay, and storing the same
    // device, name and time again does nothing.
    await a.report(row(synced));
    await b.report(row({ ...synced, client_id: 'another name' }));
    expect(await mailedAfter(minute)).toEqual([]);
  });

  test('what was told is not told again as it begins, by a device that has kept it to itself', async () => {
    const { a, b, mailedAfter } = await open();
    // The meeting begins at 09:20. One device reports the reminder for 09:10, the other reports
    // the same reminder_id only for the beginning, ten minutes later.
    const meeting = {
      start_time: due + 10 * minute,
      duration: hour,
      reminder_id: 'event|milk|09:20|beforeStart',
    };
    await a.report(row(meeting));
    expect(await mailedAfter(10 * minute)).toHaveLength(1);
    await b.report(row({ ...meeting, trigger_time: meeting.start_time }));
    expect(await mailedAfter(10 * minute)).toEqual([]);
  });

  test('what was moved elsewhere counts only as the other device tells it', async () => {
    const { a, b, id, cursor, synced, mailedAfter } = await openShared();
    const later = row({ ...synced, client_id: 'another name', trigger_time: due + hour });
    // The push makes the row newer than the cursor that the first device still holds, which is why
    // its report gets 409 below.
    const { last_server_time: moved } = await b.push(codes.todo, cursor, item(id, 'moved'));
    await b.report(later);
    // This device does not know yet, and would ring at the old time.
    expect(await a.report(row({ ...synced, title: 'Old' }))).toEqual({ errcode: 409 });
    expect(await mailedAfter(10 * minute)).toEqual([]);
    // With the cursor from after the move the report is accepted. Both devices now name 10:10, and
    // one mail comes then.
    const known = { source_id: id, source_cursor: moved, trigger_time: due + hour };
    expect(await a.report(row(known))).toHaveProperty('data');
    expect(await mailedAfter(hour)).toEqual(['Milk']);
  });

  test.each<[string, (known: Awaited<ReturnType<typeof openShared>>) => Promise<unknown>]>([
    ['deleted', ({ a, id, cursor }) => a.push(codes.todo, cursor, item(id, '', { is_delete: 1 }))],
    ['withdrawn by both', async ({ a, b }) => [await a.withdraw('milk'), await b.withdraw('another name')]],
    [
      'without a reminder now',
      async ({ a, b, synced }) => {
        // A report replaces what the device has reported under the same name, so the ringing at
        // 09:10 goes and the one at 10:10 lies beyond the ten minutes watched.
        await a.report(row({ trigger_time: due + hour }));
        await b.report(row({ ...synced, client_id: 'another name', trigger_time: due + hour }));
      },
    ],
  ])('nobody is reminded of what is %s', async (_, change) => {
    const shared = await openShared();
    await change(shared);
    expect(await shared.mailedAfter(10 * minute)).toEqual([]);
  });

  test('a daily reminder is told for a year, by what was reported once', async () => {
    const { a, mailedAfter } = await open();
    // With the day of trigger_time itself that makes 365 ringings from a single reported row, and
    // the answer still has one entry.
    const days = Array.from({ length: 364 }, (_, index) => index + 1);
    const daily = row({ start_time: due, payload: 'milk__2026-01-05', days });
    expect(await a.report(daily)).toMatchObject({ data: [{ client_id: 'milk', trigger_time: due }] });
    expect(await mailedAfter(10 * minute)).toEqual(['Milk · 今天 09:10']);
    // The clock leaps over 364 ringings at once. Only the last is mailed, as the others are long
    // over by then.
    expect(await mailedAfter(364 * 24 * hour)).toEqual(['Milk · 今天 09:10']);
    expect(await mailedAfter(24 * hour)).toEqual([]);
    // Days have to be integers; one given as text makes the whole report fail.
    expect(await a.report({ ...daily, days: ['1'] })).toHaveProperty('errcode');
  });

  // Numbers are hours after 08:00 at home, which is midnight in UTC; 08:00 in Berlin comes 7 hours
  // later. Who looks at home first and then abroad is told at 0 and not again at 7, but on the
  // next day at 31. Who comes home at 2 finds 08:00 already past there and hears at 24.
  test.each<[string, number[], (a: TestDevice, b: TestDevice, hoursUtc: number) => unknown]>([
    ['at home', [0, 24], (a, _, time) => time === 0 && a.use()],
    ['abroad', [7, 31], (_, b, time) => time === 0 && b.use()],
    ['at home and then abroad', [0, 31], (a, b, time) => (time < 2 ? a : b).use()],
    ['abroad and then at home', [24], (a, b, time) => (time < 2 ? b : a).use()],
  ])('what goes by the clock comes once a day, to who is %s', async (_, expected, look) => {
    const { a, b, mailedAfter } = await open();
    b.timeZone = 'Europe/Berlin';
    const eight = Date.UTC(2026, 0, 6);
    const pill = { client_id: 'pill', by_clock: true, days: [1] };
    await a.report(row({ ...pill, trigger_time: eight, start_time: eight }));
    await b.report(row({ ...pill, trigger_time: eight + 7 * hour, start_time: eight + 7 * hour }));
    // Stops an hour before 08:00 at home, so a look at time 0 comes before the first ringing, and
    // the hour that follows ends exactly on it.
    await mailedAfter(eight - start - hour);
    const mailed: number[] = [];
    for (let time = 0; time < 48; time++) {
      await look(a, b, time);
      const mails = await mailedAfter(hour);
      for (const subject of mails) {
        mailed.push(time);
        expect(subject).toBe('Milk · 今天 08:00');
      }
    }
    expect(mailed).toEqual(expected);
  });

  test('lessons of a device count while it knows all courses', async () => {
    const { a, b, mailedAfter } = await open();
    const lesson = row({ client_id: 'course:1', item_type: 'course', title: 'Maths' });
    await a.report(lesson);
    await b.push(codes.course, 0, item(0, 'cancelled'));
    expect(await mailedAfter(10 * minute)).toEqual([]);
    const { course_last_server_time: cursor } = await a.pull({ course_last_server_time: 0 });
    // Hands back the cursor that the first pull returned; after this the lessons of the device
    // count again.
    await a.pull({ course_last_server_time: cursor });
    await a.report({ ...lesson, trigger_time: due + hour });
    expect(await mailedAfter(hour)).toEqual(['Maths']);
  });

  test('a mail server that is out costs a delay, and nobody is told of what is over by then', async () => {
    const { sync, a, mailedAfter } = await open();
    const at = (time: number) => ({ trigger_time: time, start_time: time, duration: hour });
    await a.report(row(), row({ client_id: 'tea', title: 'Tea', ...at(due + hour) }));
    sync.mailError = new Error('No answer');
    expect(await mailedAfter(10 * minute)).toEqual([]);
    // Milk is tried again a minute later. Tea lasts from 10:10 to 11:10, and the next sending is
    // at 12:11, so nothing is said of it.
    expect(await mailedAfter(minute)).toEqual(['Milk']);
    expect(await mailedAfter(3 * hour)).toEqual([]);
  });
});

test('of two computers that wake up in the same second, one tells what was missed', async () => {
  const clock = new ManualClock(start);
  await using service = await TestService.start({ clock });
  const devices = [
    await service.signUp('anna@example.com', 'secret'),
    await service.logIn('anna@example.com', 'secret'),
  ];
  clock.advance(60 * hour);
  for (const device of devices) await service.ask('GET /user/info', {}, device);
  // Both requests are under way together. Either may win, so the answers are sorted: one gets the
  // present instant, the other 0.
  const asked = devices.map(device => service.ask('GET /reminders/told_until', { from: due }, device));
  const answers = (await Promise.all(asked)).map(({ told_until }) => told_until);
  expect(answers.toSorted()).toEqual([0, clock.instant]);
});

test('a mail tells times by the clock of the user, and shows what was written as it was written', () => {
  // 15:30 in UTC is 00:30 of the next day in Tokyo. The mail is written an hour earlier, at 23:30
  // there, and so has to say tomorrow, though in UTC both fall on one day.
  const begin = Date.UTC(2026, 0, 5, 15, 30);
  const mail = reminderMail(
    {
      title: '会议 <b>&</b>\nBcc: x',
      place: '<script>三号楼</script>',
      start: begin,
      length: hour,
      isAllDay: false,
      zone: 'Asia/Tokyo',
    },
    begin - hour,
  );
  // The line break in the title has become a space, so the text after it stays part of the
  // subject. Markup is left as written here and in the plain text, and is escaped only in the
  // HTML.
  expect(mail.subject).toBe('会议 <b>&</b> Bcc: x · 明天 00:30');
  expect(mail.text).toContain('明天 00:30 · <script>三号楼</script>\n1小时后开始');
  expect(mail.html).toContain('明天 00:30 · &lt;script&gt;三号楼&lt;/script&gt;');
  expect(mail.html).not.toContain('<b>');
});
