import { useCallback, useEffect } from 'react';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';

/** Closes the page with what came of it. However else the user leaves it, that is `turnedAway`. */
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
