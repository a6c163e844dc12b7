/*
 * Runs the editing harnesses against each kind of server in `kinds` and checks that the app and
 * the server end up agreeing. Each test silences the console, lets a harness work with fixed
 * seeds, then compares the results it hands back. CalDAV takes part only where its server is
 * installed.
 */
import { expect, test, vi } from 'vitest';
import { workBesideColleague } from '../../../tests/harness/beside_colleague.ts';
import { editCalendar } from '../../../tests/harness/edit_calendar.ts';
import { editedServers } from '../../../tests/harness/edited_servers.ts';
import { workWhileKilled, workWithoutNetwork } from '../../../tests/harness/without_network.ts';
import { CalDavServer } from '../../../tests/servers/caldav_server.ts';

// The edits are always the same here: `calendar_edits` and `colleagues` look for new faults with others.
const kinds = CalDavServer.isInstalled
  ? (['caldav', 'google', 'outlook', 'system'] as const)
  : (['google', 'outlook', 'system'] as const);

test.each(kinds)(
  'whoever changes a calendar at %s, all agree in the end, nothing is there twice and nothing is lost',
  { timeout: 180_000 },
  async kind => {
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    const { there, shown, twice, lost } = await editCalendar(editedServers[kind], 25, 1);
    // Both entries of `shown` must equal `there`; one that agrees is not enough.
    expect(shown).toEqual([there, there]);
    expect([twice, lost]).toEqual([[], []]);
  },
);

test.each(kinds)(
  'what a colleague changes at %s before the next fetch is as if the user had seen it',
  { timeout: 180_000 },
  async kind => {
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    const differences: string[] = [];
    // The differences of all seeds are gathered before the single check, so one seed that finds
    // some does not hide those of the next.
    for (const seed of [7, 9, 12, 37, 49]) {
      differences.push(...(await workBesideColleague(editedServers[kind], seed)));
    }
    expect(differences).toEqual([]);
  },
);

const works = [
  { name: 'without a network', work: workWithoutNetwork, seeds: [1, 18, 27] },
  { name: 'while the app was killed amid sending', work: workWhileKilled, seeds: [4, 38] },
];

// Pairs each kind with each entry of `works`: four kinds give eight tests, three give six. The
// title takes `$name` and `$kind` from the merged object.
test.each(kinds.flatMap(kind => works.map(one => ({ ...one, kind }))))(
  'what was changed $name is at $kind as the app has shown it',
  { timeout: 180_000 },
  async ({ kind, work, seeds }) => {
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    const differences: string[] = [];
    for (const seed of seeds) differences.push(...(await work(editedServers[kind], seed)));
    expect(differences).toEqual([]);
  },
);
