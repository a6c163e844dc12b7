/*
 * Puts the same suite through ports in this process and through a window of a test host, which is
 * disposed of together with them.
 */
import { describe } from 'vitest';
import { testDataPorts } from '../tests/harness/data_ports.ts';
import { createTestDevice } from './testing/test_device.ts';
import { startTestHost } from './testing/test_host.ts';

describe('the data ports in this process', () => testDataPorts(createTestDevice));

describe('the data ports of a window', () =>
  testDataPorts(async () => {
    const host = await startTestHost();
    return { ...(await host.openWindow()), [Symbol.asyncDispose]: () => host[Symbol.asyncDispose]() };
  }));
