import { type ReactNode, useEffect, useRef } from 'react';
import { useTopOfNew } from '../../ui_common/scroll/use_top_of_new.tsx';

interface ScopedListProps {
  /** Names what is listed. When it changes, the list begins at its top. */
  readonly scope: string;
  /** Rows or cards. When it changes, the list fades in. */
  readonly look: string;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** The scrolling frame of a list of items. */
export function ScopedList({ scope, look, className, children }: ScopedListProps) {
  const list = useRef<HTMLDivElement>(null);
  const formerLook = useRef(look);

  useEffect(() => {
    if (formerLook.current === look) return;
    formerLook.current = look;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    list.current?.animate([{ opacity: 0, scale: 0.985 }, {}], {
      duration: 220,
      easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)',
    });
  }, [look]);

  return (
    <div ref={list} key={look} className={className} onScroll={useTopOfNew(scope)}>
      {children}
    </div>
  );
}
