import { expect, test, vi } from 'vitest';
import { editCalendar } from '../../../tests/harness/edit_calendar.ts';
import { editedServers } from '../../../tests/harness/edited_servers.ts';

test.each(['google', 'outlook'] as const)(
  'whoever changes a calendar at %s, all agree in the end, nothing is there twice and nothing is lost',
  { timeout: 60_000 },
  async kind => {
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
    const { seed, there, shown, twice, lost } = await editCalendar(editedServers[kind], 25);
    expect(shown, `seed ${seed}`).toEqual([there, there]);
    expect([twice, lost], `seed ${seed}`).toEqual([[], []]);
  },
);
