/*
 * Checks who gets the report token: a window with a service, outside the examples, and with a
 * token of the right form.
 */
import { expect, test, vi } from 'vitest';
import { readServerAddresses } from './server_addresses.ts';

/**
 * Six characters eight times make 48 lowercase hex digits, the form that `readReportToken` takes.
 */
const token = 'c0ffee'.repeat(8);
const service = 'https://service.example';

test.each<[string, given: string, service: string | undefined, isDemo: boolean, heard: string | undefined]>([
  ['counts', token, service, false, token],
  ['has no service', token, undefined, false, undefined],
  ['shows the examples', token, service, true, undefined],
  ['was given something else', 'password', service, false, undefined],
])(
  'a window that %s hears of the token for reports only where it needs it',
  (_, given, service, isDemo, heard) => {
    vi.stubEnv('REPORT_TOKEN', given);
    expect(readServerAddresses(service, isDemo).reportToken).toBe(heard);
  },
);
