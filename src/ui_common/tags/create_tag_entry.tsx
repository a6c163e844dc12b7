import AddRounded from '@mui/icons-material/AddRounded';
import styles from './create_tag_entry.module.css';

interface CreateTagEntryProps {
  readonly name: string;
  /** Creates the tag. Without this the entry is disabled. */
  readonly onClick: (() => void) | undefined;
}

/** Offers to create the tag that was searched for. */
export function CreateTagEntry({ name, onClick }: CreateTagEntryProps) {
  return (
    <button type="button" className={styles.entry} disabled={!onClick} onClick={onClick}>
      <AddRounded />
      创建「{name}」
    </button>
  );
}
