/*
 * Draws one opened page as a dialog, which fills the screen on a phone or one side of a fold, and
 * is otherwise a box of the registered size. The page's name picks its registration from
 * `keyedPages`; its input goes to the component, and a frame with the ways out goes down by
 * context. Dismissing the dialog runs `leave`, which may be refused. Once `open` is false the
 * dialog plays its exit, and only then is the page forgotten.
 */
import Dialog from '@mui/material/Dialog';
import { useId, useMemo } from 'react';
import { useUncovered } from '../../ui_common/dialogs/use_uncovered.tsx';
import { paneStyle, useOpenedPane } from '../../ui_common/layout/opened_pane.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageBoxContext } from '../../ui_common/look/use_screen.tsx';
import { PageBoundary } from '../../ui_common/pages/page_boundary.tsx';
import { type PageFrame, PageFrameContext } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import type { OpenedPage, OpenedPages } from './opened_pages.ts';
import styles from './page_over_home.module.css';
import { keyedPages } from './pages.tsx';

interface PageOverHomeProps {
  readonly page: OpenedPage;
  readonly pages: OpenedPages;
}

export function PageOverHome({ page: { id, name, input, open }, pages }: PageOverHomeProps) {
  const pane = useOpenedPane();
  // One side of a fold has no more room than a phone.
  const isPhone = usePhoneLayout() || pane !== null;
  const titleId = useId();
  // Memoised, so that readers of the context are not drawn anew with each render. On a phone the
  // way out is offered as back, otherwise as close; both ask first.
  const frame = useMemo<PageFrame>(() => {
    const leave = () => pages.leave(id);
    return {
      leave,
      // Closes at once, without the question that `beforeLeaving` has set.
      close: () => pages.close(id),
      beforeLeaving: ask => pages.beforeLeaving(id, ask),
      exits: isPhone ? { back: leave } : { close: leave },
    };
  }, [id, pages, isPhone]);
  useUncovered(open);
  const keyed = keyedPages.get(name);
  // Stays below the hooks, since React needs the same hooks in each render.
  if (!keyed) return null;
  const { width, height, fitsContent, Page, Actions, hasOwnHeader } = keyed;
  // A title may depend on the input, so that one registration serves differently titled pages.
  const title = typeof keyed.title === 'string' ? keyed.title : keyed.title(input);
  return (
    <Dialog
      open={open}
      data-darkens={open || undefined}
      onClose={frame.leave}
      fullScreen={isPhone}
      maxWidth={false}
      slotProps={{
        container: { className: isPhone ? '' : (styles.place ?? ''), style: paneStyle(pane) },
        paper: {
          className: styles.page ?? '',
          ...(hasOwnHeader
            ? { 'aria-label': title, 'aria-labelledby': undefined }
            : { 'aria-labelledby': titleId }),
          style: isPhone
            ? {}
            : { width, ...(fitsContent ? { maxHeight: `min(${height}px, 100% - 64px)` } : { height }) },
        },
        transition: { onExited: () => pages.forget(id) },
      }}
    >
      <PageFrameContext value={frame}>
        {!hasOwnHeader && (
          <PageHeader title={title} titleId={titleId}>
            {Actions && <Actions />}
          </PageHeader>
        )}
        <div className={fitsContent ? `${styles.content} ${styles.fitted}` : styles.content}>
          <PageBoxContext value={pane && { width: pane.right - pane.left, height: pane.bottom - pane.top }}>
            <PageBoundary>
              <Page input={input} />
            </PageBoundary>
          </PageBoxContext>
        </div>
      </PageFrameContext>
    </Dialog>
  );
}
