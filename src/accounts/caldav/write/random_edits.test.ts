import { expect, test, vi } from 'vitest';
import { editCalendar } from '../../../../tests/harness/edit_calendar.ts';
import { editedServers } from '../../../../tests/harness/edited_servers.ts';
import { CalDavServer } from '../../../../tests/servers/caldav_server.ts';

test.skipIf(!CalDavServer.isInstalled)(
  'whoever changes a calendar, all agree in the end, nothing is there twice and nothing is lost',
  { timeout: 60_000 },
  async () => {
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    const { seed, there, shown, twice, lost } = await editCalendar(editedServers.caldav, 25);
    expect(shown, `seed ${seed}`).toEqual([there, there]);
    expect(twice, `seed ${seed}`).toEqual([]);
    expect(lost, `seed ${seed}`).toEqual([]);
  },
);
