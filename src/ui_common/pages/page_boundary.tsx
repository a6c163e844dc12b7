import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { Component, type ReactNode, Suspense } from 'react';
import styles from './page_boundary.module.css';

/** Keeps a page that fails, or is still being fetched, from touching what stands around it. */
export class PageBoundary extends Component<{ readonly children: ReactNode }, { readonly failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    if (this.state.failed) {
      return (
        <div className={styles.center} role="alert">
          <p>这个页面出了点问题</p>
          <Button variant="outlined" onClick={() => location.reload()}>
            重新载入
          </Button>
        </div>
      );
    }
    return <Suspense fallback={<Waiting />}>{this.props.children}</Suspense>;
  }
}

export function Waiting() {
  return (
    <div className={`${styles.center} ${styles.waiting}`}>
      <CircularProgress size={28} aria-label="正在打开" />
    </div>
  );
}
