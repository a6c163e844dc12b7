import { defineConfig } from 'vitest/config';
import { LongFilesFirst } from './tests/harness/file_order.ts';

const unitTests = {
  include: ['src/**/*.test.{ts,tsx}', '{device,host,phone,service}/**/*.test.ts'],
  // A process of its own for each file takes twice as long.
  isolate: false,
  // A row of a table that checks nothing would pass for a test.
  expect: { requireAssertions: true },
};

export default defineConfig({
  test: {
    // Only ends what hangs; a busy machine may take its time.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 20_000 } },
    sequence: { sequencer: LongFilesFirst },
    setupFiles: 'tests/harness/file_setup.ts',
    // What goes on for a moment after the last test finds nobody to talk to, and no test has failed.
    onUnhandledError: error => error.name !== 'EnvironmentTeardownError',
    projects: [
      // Dates must come out the same on both sides of the world.
      { extends: true, test: { ...unitTests, name: 'Shanghai', env: { TZ: 'Asia/Shanghai' } } },
      {
        extends: true,
        test: {
          ...unitTests,
          name: 'New York',
          // Device, host and service know no zones, and nor does a killed process or what gets lost on its way. What is said
          // means the same everywhere.
          exclude: [
            '{device,host,phone,service}/**',
            '**/crash.test.ts',
            'src/cloud/random_edits.test.ts',
            'src/cloud/shared_computer.test.ts',
            'src/ai/conversations.test.ts',
          ],
          env: { TZ: 'America/New_York' },
          // After the others, as a process serves one zone.
          sequence: { groupOrder: 1 },
        },
      },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          // No icon and no calendars on the desktop of whoever runs them.
          env: { DBUS_SESSION_BUS_ADDRESS: '' },
          // A process keeps its browser for all of its files.
          isolate: false,
          globalSetup: 'tests/harness/setup.ts',
          // A busy machine can be slower than anybody who would use it.
          retry: 1,
        },
      },
    ],
  },
});
