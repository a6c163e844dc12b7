import { type ComponentProps, useState } from 'react';
import { Pager } from './pager.tsx';

type LongPagerProps = ComponentProps<typeof Pager>;

/** So many pages lie side by side: a million pixels away the browser draws no straight lines any more. */
const windowSize = 200;

/** Thousands of pages, such as weeks or days. */
export function LongPager({ index, count, onIndexChange, page }: LongPagerProps) {
  const [first, setFirst] = useState(() => windowAround(index));
  const place = index - first;
  // Its neighbours have to be there, too.
  if ((place < 2 && first > 0) || place > windowSize - 3) setFirst(windowAround(index));
  return (
    <Pager
      key={first}
      index={place}
      count={Math.min(windowSize, count - first)}
      onIndexChange={next => onIndexChange(first + next)}
      page={next => page(first + next)}
    />
  );
}

function windowAround(index: number): number {
  return Math.max(0, index - windowSize / 2);
}
