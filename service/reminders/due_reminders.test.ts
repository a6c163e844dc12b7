/*
 * Runs due reminders for a crowd of users on each database, against a mail server that is only
 * simulated. A mail handed to it stays under way until a timer lets it through, and then its
 * address goes into the same log as the pushes. That one log shows both the order and who got
 * what. The manual clock moves only when a test advances it.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { onEachDatabase } from '../../tests/servers/each_database.ts';
import { minute } from '../service_clock.ts';
import { openDatabase } from '../storage/database.ts';
import { DueReminders } from './due_reminders.ts';

const count = 60;
/**
 * Sorted as text, as the logged addresses are before they are compared: "10@" comes before "1@".
 */
const all = Array.from({ length: count }, (_, index) => `${index}@example.com`).sort();

onEachDatabase(makeDatabase => {
  /** Everybody has a reminder at the same minute. The mail server takes only so many mails at a time. */
  async function open(mostMails: number) {
    const clock = new ManualClock(Date.UTC(2026, 0, 5));
    const database = await openDatabase(await makeDatabase());
    for (const [id, email] of all.entries()) {
      await database.run(
        `INSERT INTO users (id, email, nick_name, settings, created, login_time, login_count)
         VALUES (?, ?, '', '{"email_notify":1}', 0, 0, 0)`,
        id,
        email,
      );
      await database.run(
        `INSERT INTO reminders (user_id, device, client_id, trigger_time, kind, seen, content)
         VALUES (?, '', 'milk', ?, 2, 0, '{"title":"Milk","place":"","start":null,"zone":"Asia/Shanghai"}')`,
        id,
        clock.instant,
      );
    }
    const log: string[] = [];
    const waiting: (() => void)[] = [];
    const outgoing = {
      async sendMail(to: string) {
        // A refused mail enters neither list, so `waiting` counts just the mails under way.
        if (waiting.length >= mostMails) throw Object.assign(new Error(), { responseCode: 421 });
        await new Promise<void>(resolve => waiting.push(resolve));
        log.push(to);
      },
    };
    const pushes = { add: async () => void log.push('push'), sendDue: async () => {} };
    const start = () => new DueReminders({ clock, database, outgoing, pushes, print() {} });
    /** The mail server goes on until the work is done. */
    const during = async (work: Promise<void>) => {
      const takeAll = () => {
        for (const take of waiting.splice(0)) take();
      };
      const timer = setInterval(takeAll, 5);
      await work;
      clearInterval(timer);
    };
    return { clock, log, waiting, start, during, [Symbol.asyncDispose]: () => database.close() };
  }

  test('phones come before mails, and a mail server gets as many as it takes', async () => {
    await using opened = await open(12);
    const { clock, log, start, during } = opened;
    const reminders = start();
    await during(reminders.sendDue());
    expect(log.slice(0, count)).toEqual(Array(count).fill('push'));
    // Only those wait that were too many at that moment.
    expect(log.length).toBeGreaterThan(count + 40);
    // Refused mails are put off for a minute by this clock, so without this step the second run
    // would skip them.
    clock.advance(minute);
    await during(reminders.sendDue());
    expect(log.slice(count).sort()).toEqual(all);
  });

  test('a service ends after the mails that are under way, and the next one sends the others', async () => {
    await using opened = await open(50);
    const { log, waiting, start, during } = opened;
    const first = start();
    const sending = first.sendDue();
    // Nothing is let through yet, so sending stands still at the five mails that the pace begins
    // with.
    await expect.poll(() => waiting.length).toBe(5);
    // Stopping waits for those five, so they must be let through meanwhile.
    await during(first.stop());
    await sending;
    expect(log.slice(count)).toHaveLength(5);
    // The first instance stays ended; a new one finds the other 55 in the database, still marked
    // as unmailed.
    await during(start().sendDue());
    expect(log.slice(count).sort()).toEqual(all);
  });
});
