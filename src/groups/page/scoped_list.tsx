import { type ReactNode, useEffect, useRef } from 'react';

interface ScopedListProps {
  /** Names what is listed: another list begins at its top. */
  readonly scope: string;
  /** Rows or cards. Others than before fade in. */
  readonly look: string;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** Where a list of items scrolls. */
export function ScopedList({ scope, look, className, children }: ScopedListProps) {
  const list = useRef<HTMLDivElement>(null);
  const isScrolled = useRef(false);
  const formerScope = useRef(scope);
  const formerLook = useRef(look);

  useEffect(() => {
    // Runs also for whoever comes back to the page, and finds the list where they left it.
    if (formerScope.current === scope) return;
    formerScope.current = scope;
    // Asking the list itself where it is would have it laid out at once.
    if (isScrolled.current) list.current?.scrollTo({ top: 0 });
  }, [scope]);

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
    <div
      ref={list}
      key={look}
      className={className}
      onScroll={event => {
        isScrolled.current = event.currentTarget.scrollTop > 0;
      }}
    >
      {children}
    </div>
  );
}
