import { useCallback, useEffect } from 'react';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';

/**
 * Gives a function that closes the page with a result. However else the user leaves the page, the result is
 * `turnedAway`.
 */
export function usePageResult<T>(onClosed: (result: T) => void, turnedAway: T): (result: T) => void {
  const frame = usePageFrame();
  useEffect(
    () =>
      frame.beforeLeaving(async () => {
        onClosed(turnedAway);
        return true;
      }),
    [frame, onClosed, turnedAway],
  );
  return useCallback(
    result => {
      frame.close();
      onClosed(result);
    },
    [frame, onClosed],
  );
}
