import type { Device } from '../platform/device.ts';
import { ServiceKey } from './services.ts';

/** For screens that need the clock, the clipboard or files. */
export const deviceKey = new ServiceKey<Device>('device');
