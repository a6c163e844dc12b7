/*
 * Shows an icon above or beside a given text, as a plain notice without any action.
 */
import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import styles from './empty_list.module.css';

/** Says that nothing is planned. */
export function EmptyList({ text }: { readonly text: string }) {
  return (
    <div className={styles.empty}>
      <EventAvailableOutlined />
      <p>{text}</p>
    </div>
  );
}
