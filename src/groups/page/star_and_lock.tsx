import LockOutlined from '@mui/icons-material/LockOutlined';
import StarRounded from '@mui/icons-material/StarRounded';
import styles from './star_and_lock.module.css';

interface StarAndLockProps {
  readonly item: { readonly isStar: boolean; readonly isLock: boolean };
}

/** The marks of a note or a tracker in its list. */
export function StarAndLock({ item: { isStar, isLock } }: StarAndLockProps) {
  return (
    <>
      {isStar && <StarRounded className={styles.star} titleAccess="已星标" />}
      {isLock && <LockOutlined className={styles.lock} titleAccess="已加锁" />}
    </>
  );
}
