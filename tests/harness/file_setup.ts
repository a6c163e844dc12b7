import { afterAll, afterEach, beforeEach, vi } from 'vitest';
import './quick_passwords.ts';
import { setDeviceTimeZone } from '../../src/base/time/device_zone.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';

// Many files share a process, so every test finds it as the first one did. Its device stands where the process does.
const zone = findZone(new Intl.DateTimeFormat().resolvedOptions().timeZone);
if (!zone) throw new Error(`The time zone ${process.env.TZ} is unknown`);
const standThere = () => setDeviceTimeZone(zone);

standThere();
beforeEach(standThere);

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

// An import that is cut off at the end of a file would stay broken for all later files of its process.
afterAll(() => vi.dynamicImportSettled());
