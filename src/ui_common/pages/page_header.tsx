import ArrowBackRounded from '@mui/icons-material/ArrowBackRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { usePageFrame } from './page_frame.tsx';
import styles from './page_header.module.css';

interface PageHeaderProps {
  /** A text, or what stands in its place for a while. */
  readonly title: ReactNode;
  readonly titleId?: string;
  /** Buttons beside the title. */
  readonly children?: ReactNode;
}

/** The head of a page that `PageOpener` has opened, with the way out. */
export function PageHeader({ title, titleId, children }: PageHeaderProps) {
  const { back, close } = usePageFrame().exits;
  return (
    <header className={styles.header}>
      {back && (
        <IconButton edge="start" aria-label="返回" onClick={back}>
          <ArrowBackRounded />
        </IconButton>
      )}
      {typeof title === 'string' ? (
        <Typography id={titleId} variant="h6" component="h1" className={styles.title}>
          {title}
        </Typography>
      ) : (
        <div className={styles.title}>{title}</div>
      )}
      {children}
      {close && (
        <IconButton edge="end" aria-label="关闭" onClick={close}>
          <CloseRounded />
        </IconButton>
      )}
    </header>
  );
}
