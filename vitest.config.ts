import { defineConfig } from 'vitest/config';

const unitTests = ['src/**/*.test.{ts,tsx}', 'host/**/*.test.ts'];

export default defineConfig({
  test: {
    // Only ends what hangs; a busy machine may take its time.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    projects: [
      // Dates must come out the same on both sides of the world.
      { extends: true, test: { name: 'Shanghai', include: unitTests, env: { TZ: 'Asia/Shanghai' } } },
      { extends: true, test: { name: 'New York', include: unitTests, env: { TZ: 'America/New_York' } } },
      {
        extends: true,
        test: { name: 'journeys', include: ['tests/**/*.test.ts'], globalSetup: 'tests/harness/setup.ts' },
      },
    ],
  },
});
