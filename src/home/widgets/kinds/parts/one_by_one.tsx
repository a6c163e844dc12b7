import { Children, type ReactNode, useEffect, useState } from 'react';
import { whenIdle } from '../../../../ui_common/scroll/when_idle.tsx';

/**
 * Draws one of its children in each frame, where many together would hold up the scrolling. Their places must not
 * depend on one another.
 */
export function OneByOne({ children }: { readonly children: ReactNode }) {
  const parts = Children.toArray(children);
  const [count, setCount] = useState(1);
  const isWhole = count >= parts.length;
  useEffect(() => (isWhole ? undefined : whenIdle(() => setCount(count + 1))), [isWhole, count]);
  return parts.slice(0, count);
}
