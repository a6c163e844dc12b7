import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { openLaunches } from './open_launches.ts';

test('links wait for the home page, and each opens once, after the one before it', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { launches, clock } = device;
  const [todo, note, broken] = ['cvcal://show/todo', 'cvcal://show/note', 'cvcal://show/broken'];
  const opened: string[] = [];
  const answers: (() => void)[] = [];
  const open = async (link: string) => {
    opened.push(link);
    if (link === broken) throw new Error('no page');
    await new Promise<void>(resolve => answers.push(resolve));
  };

  // Nothing is seen to happen yet, so the user presses again.
  for (const link of [todo, todo, broken, note]) launches.receive(link);
  clock.advance(1_000);
  launches.receive(todo);
  const end = openLaunches(launches.arrivals, () => launches.takeLink(), open);
  await vi.waitFor(() => expect(opened).toEqual([broken, note]));
  launches.receive(broken);
  answers.shift()?.();
  await vi.waitFor(() => expect(opened).toEqual([broken, note, todo]));
  answers.shift()?.();
  await vi.waitFor(() => expect(opened).toEqual([broken, note, todo, broken]));

  // While the user is asked about one link, another window may take over. The next link is for that.
  clock.advance(1_000);
  for (const link of [note, todo]) launches.receive(link);
  await vi.waitFor(() => expect(opened.at(-1)).toBe(note));
  expect(await launches.takeLink()).toBe(todo);

  // Links that come without a home page wait for the next one.
  end();
  launches.receive(broken);
  expect(await launches.takeLink()).toBe(broken);
});
