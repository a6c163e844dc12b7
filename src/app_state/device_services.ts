import type { Ticker } from '../base/time/ticker.ts';
import type { Device } from '../platform/device.ts';
import { ServiceKey } from './services.ts';

/** The device with its clock, clipboard and files, for screens that need them. */
export const deviceKey = new ServiceKey<Device>('device');

/** The one ticker of the app, for all that shows the time. */
export const tickerKey = new ServiceKey<Ticker>('ticker');
