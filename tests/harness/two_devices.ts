import { afterAll, beforeEach, vi } from 'vitest';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';

export const anna = ['anna@example.com', 'secret'] as const;

/** Starts two devices that Anna has signed in on, for all tests of a file. */
export async function startTwoDevices() {
  // Apps log much at a start, and when a service is out of reach.
  const logs = [vi.spyOn(console, 'info').mockReturnValue(), vi.spyOn(console, 'error').mockReturnValue()];
  const service = await TestService.start();
  const token = await service.signUp(...anna);
  const [a, b] = await Promise.all([CloudDevice.start(service), CloudDevice.start(service)]);
  await Promise.all([a.signIn(...anna), b.signIn(...anna)]);
  for (const log of logs) log.mockRestore();

  beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());
  afterAll(async () => {
    vi.spyOn(console, 'info').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    for (const one of [a, b, service]) await one[Symbol.asyncDispose]();
    vi.restoreAllMocks();
  });
  /** Syncs until each device has what the others have sent. */
  async function settle(...others: readonly CloudDevice[]): Promise<void> {
    const devices = [a, b, ...others];
    // On a busy machine an answer may still be on its way, or come too late for the clock; some things are never sent.
    const isWaiting = () =>
      devices.some(({ queue, engine }) => queue.waiting.length > 0 || !engine.lastPullSucceeded);
    for (let round = 0; round < 4 || (round < 40 && isWaiting()); round++) {
      for (const device of devices) await device.catchUp();
    }
  }
  return { service, token, a, b, settle };
}
