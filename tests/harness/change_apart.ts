import { expect } from 'vitest';
import type { CloudDevice } from './cloud_device.ts';
import { workAcrossRestore, workApart } from './pairs.ts';
import type { startTwoDevices } from './two_devices.ts';

type Change = (device: CloudDevice, id: string) => Promise<unknown>;

interface Kind {
  make(device: CloudDevice, id: string): Promise<unknown>;
  /** What a person sees of the record. */
  shown(device: CloudDevice, id: string): unknown;
}

/**
 * What one device changes, what the other, and what both show then. `otherwise` is that where the second one was online
 * first.
 */
type ApartCase = readonly [name: string, here: Change, there: Change, result: unknown, otherwise?: unknown];

/**
 * Two devices change the same record while neither sees the other: it does not matter which of them is online first, nor
 * whether the service loses in between what the first one has sent.
 */
export async function expectChangesApart(
  devices: Awaited<ReturnType<typeof startTwoDevices>>,
  { make, shown }: Kind,
  cases: readonly ApartCase[],
  isPutBack = process.env.RESTORED !== undefined,
): Promise<void> {
  const { a, b, settle } = devices;
  for (const order of [[a, b] as const, [b, a] as const]) {
    const isOther = order[0] === b;
    const tried = cases.map(one => ({ one, id: crypto.randomUUID() }));
    for (const { id } of tried) await make(a, id);
    await settle();
    const change = async (device: CloudDevice) => {
      for (const { one, id } of tried) await one[device === a ? 1 : 2](device, id);
    };
    if (isPutBack) await workAcrossRestore(devices, order, change);
    else await workApart(devices, order, () => change(a).then(() => change(b)));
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
