import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import Dialog from '@mui/material/Dialog';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { useEffect, useId, useSyncExternalStore } from 'react';
import { closeLayersOnBack, type WindowHistory } from './back_gesture.ts';
import styles from './opened_pages.module.css';
import type { OpenedPage, OpenedPages } from './opened_pages.ts';
import { PageBoundary } from './page_boundary.tsx';
import { keyedPages } from './pages.tsx';
import { usePhoneLayout } from './use_phone_layout.tsx';

/** Draws the pages that lie over the home page. */
export function OpenedPagesHost({ pages }: { readonly pages: OpenedPages }) {
  const opened = useSyncExternalStore(
    changed => pages.listen(changed),
    () => pages.pages,
  );
  useEffect(() => closeLayersOnBack(pages.layers, windowHistory), [pages]);
  return opened.map(page => <PageOverHome key={page.id} page={page} pages={pages} />);
}

function PageOverHome({ page, pages }: { readonly page: OpenedPage; readonly pages: OpenedPages }) {
  const isPhone = usePhoneLayout();
  const titleId = useId();
  const keyed = keyedPages[page.key];
  if (!keyed) return null;
  const { title, width, height, Page } = keyed;
  const close = () => pages.close(page.id);
  return (
    <Dialog
      open={page.open}
      onClose={close}
      fullScreen={isPhone}
      maxWidth={false}
      aria-labelledby={titleId}
      slotProps={{
        paper: { style: isPhone ? {} : { width, height } },
        transition: { onExited: () => pages.forget(page.id) },
      }}
    >
      <header className={styles.header}>
        {isPhone && (
          <IconButton edge="start" aria-label="返回" onClick={close}>
            <ArrowBackRounded />
          </IconButton>
        )}
        <Typography id={titleId} variant="h6" component="h1" className={styles.title}>
          {title}
        </Typography>
        {!isPhone && (
          <IconButton edge="end" aria-label="关闭" onClick={close}>
            <CloseRounded />
          </IconButton>
        )}
      </header>
      <div className={styles.content}>
        <PageBoundary>
          <Page input={page.input} />
        </PageBoundary>
      </div>
    </Dialog>
  );
}

const windowHistory: WindowHistory = {
  push: depth => history.pushState({ depth }, ''),
  go: entries => history.go(entries),
  onMove(call) {
    const moved = (event: PopStateEvent) => call(depthOf(event.state));
    window.addEventListener('popstate', moved);
    return () => window.removeEventListener('popstate', moved);
  },
};

function depthOf(state: unknown): number {
  const depth: unknown = typeof state === 'object' && state !== null ? Reflect.get(state, 'depth') : 0;
  return typeof depth === 'number' ? depth : 0;
}
