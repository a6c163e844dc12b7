import type { Ticker } from '../base/time/ticker.ts';
import type { Device } from '../platform/device.ts';
import { ServiceKey } from './services.ts';

/** For screens that need the clock, the clipboard or files. */
export const deviceKey = new ServiceKey<Device>('device');

/** The one ticker of the app, for all that shows the time. */
export const tickerKey = new ServiceKey<Ticker>('ticker');
