import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import Dialog from '@mui/material/Dialog';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { useId, useMemo } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { type PageFrame, PageFrameContext } from '../../ui_common/pages/page_frame.tsx';
import type { OpenedPage, OpenedPages } from './opened_pages.ts';
import { PageBoundary } from './page_boundary.tsx';
import styles from './page_over_home.module.css';
import { keyedPages } from './pages.tsx';

interface PageOverHomeProps {
  readonly page: OpenedPage;
  readonly pages: OpenedPages;
}

export function PageOverHome({ page: { id, name, input, open }, pages }: PageOverHomeProps) {
  const isPhone = usePhoneLayout();
  const titleId = useId();
  const frame = useMemo<PageFrame>(
    () => ({
      leave: () => pages.leave(id),
      close: () => pages.close(id),
      beforeLeaving: ask => pages.beforeLeaving(id, ask),
    }),
    [id, pages],
  );
  const keyed = keyedPages.get(name);
  if (!keyed) return null;
  const { width, height, Page, Actions, hasOwnHeader } = keyed;
  const title = typeof keyed.title === 'string' ? keyed.title : keyed.title(input);
  return (
    <Dialog
      open={open}
      onClose={frame.leave}
      fullScreen={isPhone}
      maxWidth={false}
      {...(hasOwnHeader ? { 'aria-label': title } : { 'aria-labelledby': titleId })}
      slotProps={{
        paper: { style: isPhone ? {} : { width, height } },
        transition: { onExited: () => pages.forget(id) },
      }}
    >
      {!hasOwnHeader && (
        <header className={styles.header}>
          {isPhone && (
            <IconButton edge="start" aria-label="返回" onClick={frame.leave}>
              <ArrowBackRounded />
            </IconButton>
          )}
          <Typography id={titleId} variant="h6" component="h1" className={styles.title}>
            {title}
          </Typography>
          {Actions && <Actions />}
          {!isPhone && (
            <IconButton edge="end" aria-label="关闭" onClick={frame.leave}>
              <CloseRounded />
            </IconButton>
          )}
        </header>
      )}
      <div className={styles.content}>
        <PageBoundary>
          <PageFrameContext value={frame}>
            <Page input={input} />
          </PageFrameContext>
        </PageBoundary>
      </div>
    </Dialog>
  );
}
