import { setTimeout as wait } from 'node:timers/promises';
import type { TestDevice } from '../../host/testing/test_device.ts';

/** Lets the clock run until that is done: a request that got no reply is sent again after a while. */
export async function hurry<T>({ clock }: TestDevice, work: Promise<T>): Promise<T> {
  let isEnded = false;
  const end = () => {
    isEnded = true;
  };
  work.then(end, end);
  while (!isEnded) {
    await wait(2);
    clock.advance(500);
  }
  return work;
}
