/*
 * Shows the account's picture in a circle of the given size, falling back to a person icon when
 * there is no picture or it failed to load. The icon is filled for somebody signed in and outlined
 * otherwise.
 */
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import PersonRounded from '@mui/icons-material/PersonRounded';
import { type CSSProperties, useState } from 'react';
import styles from './account_avatar.module.css';
import { useAccount } from './use_account.tsx';

interface AccountAvatarProps {
  readonly size: number;
  /** Whether a green dot marks somebody who is signed in. */
  readonly hasDot?: boolean;
}

/** The user's picture, or the icon of a person. */
export function AccountAvatar({ size, hasDot = false }: AccountAvatarProps) {
  const account = useAccount();
  // Holds the address that failed rather than a flag, so a new picture is tried at once, without a
  // reset.
  const [failed, setFailed] = useState('');
  const picture = account?.holder?.picture ?? '';
  const Person = account?.isSignedIn ? PersonRounded : PersonOutlineRounded;
  return (
    <span className={styles.avatar} style={{ '--size': `${size}px` } as CSSProperties}>
      {picture !== '' && picture !== failed ? (
        <img src={picture} alt="" onError={() => setFailed(picture)} />
      ) : (
        <Person />
      )}
      {hasDot && account?.isSignedIn && <span className={styles.dot} />}
    </span>
  );
}
