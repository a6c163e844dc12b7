import ButtonBase from '@mui/material/ButtonBase';
import { Hint } from '../hints/hint.tsx';
import { AccountAvatar } from './account_avatar.tsx';
import styles from './account_avatar_button.module.css';
import { useAccount } from './use_account.tsx';

interface AccountAvatarButtonProps {
  /** Opens something else than the page of the account, for whoever has an account here. */
  readonly onOpen?: (button: HTMLElement) => void;
}

/** The button at the edge of a page that leads to the account. */
export function AccountAvatarButton({ onOpen }: AccountAvatarButtonProps) {
  const account = useAccount();
  if (!account) return null;
  const label = account.holder ? '账号' : '登录/注册';
  return (
    <Hint title={label} placement="right">
      <ButtonBase
        className={styles.button}
        aria-label={label}
        onClick={({ currentTarget }) => (onOpen && account.holder ? onOpen(currentTarget) : account.open())}
      >
        <AccountAvatar size={26} hasDot />
      </ButtonBase>
    </Hint>
  );
}
