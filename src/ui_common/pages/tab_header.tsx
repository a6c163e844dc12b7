import type { ReactNode } from 'react';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import { SettingsButton } from './settings_button.tsx';
import styles from './tab_header.module.css';

interface TabHeaderProps {
  /** A text, or what switches the views of the page. */
  readonly title: ReactNode;
  /** Buttons beside the title. */
  readonly children?: ReactNode;
}

/** The head of a page that the home page shows as a tab, in place of a `PageHeader`. */
export function TabHeader({ title, children }: TabHeaderProps) {
  const hasSettings = usePhoneLayout();
  return (
    <header className={styles.header}>
      {hasSettings && <SettingsButton />}
      {typeof title === 'string' ? <h1>{title}</h1> : <div className={styles.title}>{title}</div>}
      {(children || hasSettings) && <div className={styles.buttons}>{children}</div>}
    </header>
  );
}
