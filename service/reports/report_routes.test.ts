/*
 * Calls the handlers of the report routes directly, with calls built by hand, and then reads the
 * reports table to see what was stored. Actions add up in one row for each action and day, while a
 * batch is kept whole under its own id. Both routes ask for the token in a header and answer a
 * wrong one with 404.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { day } from '../service_clock.ts';
import { openDatabase } from '../storage/database.ts';
import { Call } from '../web/call.ts';
import { Fields } from '../web/fields.ts';
import { forgetReports, reportRoutes } from './report_routes.ts';

onEachDatabase(makeDatabase => {
  test('actions are counted by day, for apps that know the token', async () => {
    const clock = new ManualClock(Date.UTC(2026, 0, 1));
    const database = await openDatabase(await makeDatabase());
    const route = reportRoutes(database, clock, 'right')['GET /report/action'];
    const report = async (action: string, token = 'right') =>
      route?.handle(
        new Call(new Fields({ action, device_id: 'laptop' }), '', { 'x-report-token': token }, null),
      );

    // Sent together, so that two counts of the same action meet in one row; both have to arrive,
    // which gives 2.
    await Promise.all([report('3'), report('3'), report('4')]);
    clock.advance(day);
    await report('3');
    await expect(report('3', 'wrong')).rejects.toMatchObject({ status: 404 });
    expect(await database.run('SELECT batch_id, body FROM reports ORDER BY batch_id')).toEqual([
      { batch_id: 'action 3 2026-01-01', body: '2' },
      { batch_id: 'action 3 2026-01-02', body: '1' },
      { batch_id: 'action 4 2026-01-01', body: '1' },
    ]);
    await database.close();
  });

  test('a batch that comes again counts once', async () => {
    const database = await openDatabase(await makeDatabase());
    const route = reportRoutes(database, new ManualClock(0), 'right')['POST /report/event'];
    const report = async (batch: object, token = 'right') =>
      route?.handle(new Call(new Fields({ ...batch }), '', { 'x-report-token': token }, null));
    const batch = { app_id: 'cvcal', batch_id: 'f1767-a', events: [{ event: 'open' }] };

    // The same batch twice at once: neither call fails, and one row remains.
    await Promise.all([report(batch), report(batch)]);
    await expect(report({ ...batch, batch_id: 'b' }, 'wrong')).rejects.toMatchObject({ status: 404 });
    // The first id has the form under which actions are counted by day, and shares the batch_id
    // column with them. The others are refused for 51 events and for a list that is missing.
    for (const wrong of [
      { batch_id: 'action 3 2026-01-01' },
      { events: Array(51).fill({}) },
      { events: null },
    ]) {
      await expect(report({ ...batch, ...wrong })).rejects.toThrow('Refused');
    }
    expect(await database.run('SELECT batch_id, body FROM reports')).toEqual([
      { batch_id: 'f1767-a', body: JSON.stringify(batch) },
    ]);

    const stored = () => database.run('SELECT batch_id FROM reports ORDER BY batch_id');
    await database.run(
      "INSERT INTO users (id, nick_name, settings, created, login_time, login_count) VALUES (7, '', '', 0, 0, 0)",
    );
    // The event names user 7, which ties the batch to that account; the first batch names nobody.
    const events = [{ event: 'open', params: { __ctx_user_id: '7' } }];
    await report({ ...batch, batch_id: 'b', events });
    expect(await stored()).toEqual([{ batch_id: 'b' }, { batch_id: 'f1767-a' }]);
    // Takes away the batch that names the user and leaves the other.
    await forgetReports(database, 7);
    await database.run('DELETE FROM users WHERE id = 7');
    // From a device that was offline.
    await report({ ...batch, batch_id: 'c', events });
    // The late batch was accepted without an error, but as user 7 is gone, nothing of it is
    // stored.
    expect(await stored()).toEqual([{ batch_id: 'f1767-a' }]);
    await database.close();
  });
});
