import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import sideBySide from '../pager/pager.module.css';
import { useNotifier } from '../state/use_notifier.tsx';
import type { TabController } from './tab_controller.ts';
import styles from './tab_pages.module.css';

interface TabPagesProps {
  readonly controller: TabController;
  readonly pages: readonly { readonly label: string; readonly content: ReactNode }[];
}

/** The pages of tabs, to be swiped from one to the next. All of them stay as the user left them. */
export function TabPages({ controller, pages }: TabPagesProps) {
  const view = useRef<HTMLDivElement>(null);
  const isSent = useRef(false);
  const index = useNotifier(controller.index);

  useLayoutEffect(() => {
    const element = view.current;
    element?.scrollTo({ left: controller.index.value * element.clientWidth, behavior: 'instant' });
  }, [controller]);

  useLayoutEffect(() => {
    const element = view.current;
    if (!element || Math.round(positionOf(element)) === index) return;
    // The mark of the tabs is ahead already, and does not follow the pages that pass by.
    isSent.current = true;
    element.scrollTo({ left: index * element.clientWidth });
  }, [index]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the tabs.
    <div
      ref={view}
      className={`${sideBySide.pager} ${styles.pages}`}
      onKeyDown={keepPage}
      onScroll={({ currentTarget }) => {
        if (!isSent.current && isShown(currentTarget)) controller.moveTo(positionOf(currentTarget));
      }}
      onScrollEnd={({ currentTarget }) => {
        isSent.current = false;
        if (isShown(currentTarget)) controller.moveTo(Math.round(positionOf(currentTarget)));
      }}
    >
      {pages.map((page, place) => (
        <div
          key={page.label}
          role="tabpanel"
          aria-label={page.label}
          inert={place !== index}
          className={`${sideBySide.page} ${styles.page}`}
        >
          {page.content}
        </div>
      ))}
    </div>
  );
}

/** Stops arrow keys that would scroll to the next page, away from what has the focus. Fields need them. */
function keepPage(event: KeyboardEvent): void {
  const isSideways = event.key === 'ArrowLeft' || event.key === 'ArrowRight';
  if (isSideways && !(event.target instanceof HTMLInputElement)) event.preventDefault();
}

/** Whether the pages are in sight. Those that have just been hidden still hear that they moved, and stand at 0. */
function isShown({ clientWidth }: Element): boolean {
  return clientWidth > 0;
}

function positionOf({ scrollLeft, clientWidth }: Element): number {
  return clientWidth > 0 ? scrollLeft / clientWidth : 0;
}
