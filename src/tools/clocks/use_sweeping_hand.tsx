import useMediaQuery from '@mui/material/useMediaQuery';
import { type RefObject, useEffect, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';

const minuteMs = 60_000;
/** A difference that nobody sees, in milliseconds. */
const smallestError = 100;

/**
 * Turns the element of the reference once a minute, without drawing it again. `time` only puts it right, such as after
 * sleep.
 */
export function useSweepingHand(sweeps: boolean, time: DateTime): RefObject<SVGSVGElement | null> {
  const hand = useRef<SVGSVGElement>(null);
  const turning = useRef<Animation | null>(null);
  const isStill = useMediaQuery('(prefers-reduced-motion: reduce)', { noSsr: true });
  const isTurning = sweeps && !isStill;

  useEffect(() => {
    if (!isTurning || !hand.current) return;
    const turn = { duration: minuteMs, iterations: Number.POSITIVE_INFINITY };
    // `transform` is turned by the browser alone; with `rotate`, the page would have to draw each frame.
    const animation = hand.current.animate({ transform: ['rotate(0turn)', 'rotate(1turn)'] }, turn);
    turning.current = animation;
    return () => {
      animation.cancel();
      turning.current = null;
    };
  }, [isTurning]);

  const place = time.timeOfDay % minuteMs;
  useEffect(() => {
    const animation = turning.current;
    if (!animation) return;
    const error = (Number(animation.currentTime) % minuteMs) - place;
    if (Math.abs(error) > smallestError) animation.currentTime = place;
  });
  return hand;
}
