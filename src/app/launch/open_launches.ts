import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/**
 * Opens what comes from outside, one after the other. Until somebody does, such as during the start, it waits on the
 * device.
 */
export function openLaunches<Launch>(
  arrivals: Listenable,
  take: () => Promise<Launch | null>,
  open: (launch: Launch) => Promise<void>,
): Cancel {
  const queue = new SerialQueue();
  const openWaiting = async () => {
    // The next one stays on the device until then: another window may take over while the user is asked.
    for (;;) {
      const launch = await take();
      if (launch === null) return;
      // What stands in it is not for the log.
      await open(launch).catch(error => console.error('[openLaunches]', error));
    }
  };
  const openSoon = () => void queue.run(openWaiting).catch(error => console.error('[openLaunches]', error));
  openSoon();
  return arrivals.listen(openSoon);
}
