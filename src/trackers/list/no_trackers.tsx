/*
 * Fills the place of an empty list with an icon and the caller's text; the search icon is the
 * default, the inbox marks first use.
 */
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import styles from './tracker_list.module.css';

interface NoTrackersProps {
  readonly text: string;
  readonly isFirstUse?: boolean;
}

/** In place of the list. */
export function NoTrackers({ text, isFirstUse = false }: NoTrackersProps) {
  return (
    <div className={styles.nothing}>
      {isFirstUse ? <InboxOutlined /> : <SearchOffRounded />}
      <p>{text}</p>
    </div>
  );
}
