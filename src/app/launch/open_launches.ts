import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import type { Cancel } from '../../base/time/clock.ts';

/**
 * Opens the links that come from outside, one after the other. Until somebody does, such as during the start, they wait
 * on the device.
 */
export function openLaunches(services: Services, open: (link: string) => Promise<void>): Cancel {
  const { launches } = services.get(deviceKey);
  const queue = new SerialQueue();
  const openWaiting = async () => {
    // The next one stays on the device until then: another window may take over while the user is asked.
    for (;;) {
      const link = await launches.takeLink();
      if (link === null) return;
      // What stands in it is not for the log.
      await open(link).catch(error => console.error('[openLaunches]', error));
    }
  };
  const openSoon = () => void queue.run(openWaiting).catch(error => console.error('[openLaunches]', error));
  openSoon();
  return launches.arrivals.listen(openSoon);
}
