import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import logo from '../../../assets/images/logo.svg?url';
import styles from './notice_page.module.css';

interface NoticePageProps {
  readonly title: string;
  readonly text: string;
  readonly action?: ReactNode;
}

/** A message over the whole window, for when there is nothing else to show in it. */
export function NoticePage({ title, text, action }: NoticePageProps) {
  return (
    <main className={styles.page}>
      <img src={logo} alt="" />
      <Typography variant="h6" component="h1">
        {title}
      </Typography>
      <p>{text}</p>
      {action}
    </main>
  );
}
