import { expect } from 'vitest';
import type { CloudDevice } from './cloud_device.ts';
import { workApart } from './pairs.ts';
import type { startTwoDevices } from './two_devices.ts';

type Change = (device: CloudDevice, id: string) => Promise<unknown>;

interface Kind {
  make(device: CloudDevice, id: string): Promise<unknown>;
  /** What a person sees of it. */
  shown(device: CloudDevice, id: string): unknown;
}

/** What one device changed, what the other, and what both show then; another thing where the other one was online first. */
type ApartCase = readonly [name: string, here: Change, there: Change, result: unknown, otherwise?: unknown];

/** Two devices change the same record while neither sees the other: it does not matter which of them is online first. */
export async function expectChangesApart(
  devices: Awaited<ReturnType<typeof startTwoDevices>>,
  { make, shown }: Kind,
  cases: readonly ApartCase[],
): Promise<void> {
  const { a, b, settle } = devices;
  for (const order of [[a, b] as const, [b, a] as const]) {
    const isOther = order[0] === b;
    const tried = cases.map(one => ({ one, id: crypto.randomUUID() }));
    for (const { id } of tried) await make(a, id);
    await settle();
    await workApart(devices, order, async () => {
      for (const { one, id } of tried) {
        await one[1](a, id);
        await one[2](b, id);
      }
    });
    for (const { one, id } of tried) {
      const [name, , , result, otherwise = result] = one;
      const expected = isOther ? otherwise : result;
      expect([name, isOther, ...order.map(device => shown(device, id))]).toEqual([
        ...[name, isOther],
        ...[expected, expected],
      ]);
    }
  }
}
