import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import Dialog from '@mui/material/Dialog';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { useId } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import type { OpenedPage, OpenedPages } from './opened_pages.ts';
import { PageBoundary } from './page_boundary.tsx';
import styles from './page_over_home.module.css';
import { keyedPages } from './pages.tsx';

interface PageOverHomeProps {
  readonly page: OpenedPage;
  readonly pages: OpenedPages;
}

export function PageOverHome({ page, pages }: PageOverHomeProps) {
  const isPhone = usePhoneLayout();
  const titleId = useId();
  const keyed = keyedPages.get(page.name);
  if (!keyed) return null;
  const { title, width, height, Page, Actions } = keyed;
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
          {typeof title === 'string' ? title : title(page.input)}
        </Typography>
        {Actions && <Actions />}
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
