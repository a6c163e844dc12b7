import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/**
 * Opens links or files that come from outside, one after the other. Until this is called, such as during the start,
 * they wait on the device.
 */
export function openLaunches<Launch>(
  arrivals: Listenable,
  take: () => Promise<Launch | null>,
  open: (launch: Launch) => Promise<void>,
): Cancel {
  const queue = new SerialQueue();
  const openWaiting = async () => {
    // Takes one at a time. The others stay on the device, since another window may take over while the user is asked.
    for (;;) {
      const launch = await take();
      if (launch === null) return;
      // The error is logged without the link, whose text is not for the log.
      await open(launch).catch(error => console.error('[openLaunches]', error));
    }
  };
  const openSoon = () => void queue.run(openWaiting).catch(error => console.error('[openLaunches]', error));
  openSoon();
  return arrivals.listen(openSoon);
}
