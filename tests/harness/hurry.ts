import { setTimeout as wait } from 'node:timers/promises';
import type { TestDevice } from '../../host/testing/test_device.ts';

/** Lets the clock run until the work is done: a request that got no reply is sent again after a while. */
export async function hurry<T>(device: TestDevice, work: Promise<T>): Promise<T> {
  let isEnded = false;
  const end = () => {
    isEnded = true;
  };
  work.then(end, end);
  while (!isEnded) {
    await wait(2);
    letPass(device, 500);
  }
  return work;
}

/** Lets time pass, but not while a server is asked: on a busy machine that would have to answer within a few turns. */
export function letPass({ clock, http }: TestDevice, milliseconds: number): void {
  if (http.underWay === 0) clock.advance(milliseconds);
}
