import Button from '@mui/material/Button';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { AccountDetails } from './account_details.tsx';
import styles from './account_popover.module.css';
import { useAccountState } from './use_account_state.tsx';

/** The account in a popover beside the avatar. */
export function AccountPopover({ onLeft }: { readonly onLeft: () => void }) {
  const look = useCompactScreen() ? 'list' : 'popover';
  const account = useAccountState(look, onLeft);
  if (!account.user) {
    const signIn = () => {
      onLeft();
      void account.signIn();
    };
    return (
      <Button fullWidth onClick={signIn}>
        登录 / 注册
      </Button>
    );
  }
  return (
    <>
      <AccountDetails account={account} look={look} />
      <p className={styles.slogan}>Corvel日历 · 掌控每一天</p>
    </>
  );
}
