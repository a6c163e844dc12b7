import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import styles from './preview_page.module.css';

interface PreviewPageProps {
  readonly title: string;
  /** What is done with the preview in the end. */
  readonly action: {
    readonly label: string;
    readonly icon: ReactNode;
    /** What the button says while that is being done. */
    readonly busyLabel: string;
    readonly isBusy: boolean;
    readonly run: () => void;
  };
  readonly preview: ReactNode;
  /** The options, beside the preview or below it where there is little room. The first of them stays above it. */
  readonly children: ReactNode;
}

/** A page with a preview of what goes out or comes in, and what is to be chosen for it. */
export function PreviewPage({ title, action, preview, children }: PreviewPageProps) {
  const { label, icon, busyLabel, isBusy, run } = action;
  return (
    <div className={styles.page}>
      <PageHeader title={title}>
        <Button
          variant="contained"
          disabled={isBusy}
          startIcon={isBusy ? <CircularProgress size={18} color="inherit" /> : icon}
          onClick={run}
        >
          {isBusy ? busyLabel : label}
        </Button>
      </PageHeader>
      <div className={styles.body}>
        <div className={styles.preview}>{preview}</div>
        <div className={styles.choices}>{children}</div>
      </div>
    </div>
  );
}
