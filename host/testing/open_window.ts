import { SystemClock } from '../../src/base/time/clock.ts';
import { durationOf } from '../../src/base/time/duration.ts';
import { ZoneRules } from '../../src/base/time/zone_rules.ts';
import type { Device } from '../../src/platform/device.ts';
import { connectToHost } from '../../src/platform/remote/connect_to_host.ts';
import type { HostAddress } from '../../src/platform/remote/host_connection.ts';
import { hostAddressOf } from './host_address.ts';
import {
  frameOfNothing,
  MemoryClipboard,
  TestMicrophone,
  TestPositions,
  TestTimeZone,
  TestUserFiles,
} from './stand_ins.ts';

/** A window without a page: its code runs here, before the host at this address. */
export function openWindow(address: string | HostAddress): Promise<Device> {
  // From a text with `key=a.b`, the socket gets a and the countersign is b. A ready HostAddress is
  // used as it stands.
  const place = typeof address === 'string' ? hostAddressOf(address) : address;
  // Making the TestTimeZone also calls setDeviceTimeZone, so each window opened replaces a zone
  // that a test has set before.
  return connectToHost(place, frameOfNothing, {
    clock: new SystemClock(),
    timeZone: new TestTimeZone(ZoneRules.fixed('Asia/Shanghai', durationOf({ hours: 8 }))),
    userFiles: new TestUserFiles(),
    clipboard: new MemoryClipboard(),
    positions: new TestPositions(),
    microphone: new TestMicrophone(),
  });
}
