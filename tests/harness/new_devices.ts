import { afterEach, beforeEach, vi } from 'vitest';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';

type Person = readonly [email: string, password: string];
type Options = Parameters<typeof CloudDevice.start>[1];

/** Gives each test of a file a service that these people have joined, and ends the devices that the test starts. */
export function newDevices(...people: readonly Person[]) {
  const devices: CloudDevice[] = [];
  let service: TestService;
  beforeEach(async () => {
    vi.spyOn(console, 'info').mockReturnValue();
    service = await TestService.start();
    for (const person of people) await service.signUp(...person);
  });
  afterEach(async () => {
    for (const device of devices.splice(0)) await device[Symbol.asyncDispose]();
    await service[Symbol.asyncDispose]();
  });
  return {
    devices,
    get service() {
      return service;
    },
    async start(options?: Options): Promise<CloudDevice> {
      const device = await CloudDevice.start(service, options);
      devices.push(device);
      return device;
    },
  };
}
