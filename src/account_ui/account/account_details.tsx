import Button, { type ButtonProps } from '@mui/material/Button';
import { AccountHeader } from '../../ui_common/account/account_header.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import styles from './account_details.module.css';
import { type AccountDetail, type AccountLook, accountRows } from './account_rows.ts';
import type { AccountState } from './account_state.ts';

interface AccountDetailsProps {
  readonly account: AccountState;
  readonly look: AccountLook;
}

/** Shows whose account it is, what can be changed of it, and the way out. */
export function AccountDetails({ account, look }: AccountDetailsProps) {
  const { user, isSignedIn, isSigningOut, signOutError } = account;
  if (!user) return null;
  const cards = accountRows(look, user, account.birthday, account.hasWeChat);
  return (
    <div className={styles[look]}>
      <AccountHeader onClick={isSignedIn ? undefined : () => void account.signIn()} />
      {(look === 'list' ? [cards.flat()] : cards).map(rows => (
        <SettingsGroup key={rows[0]?.title}>
          {rows.map(row => (
            <Row key={row.title} row={row} account={account} />
          ))}
        </SettingsGroup>
      ))}
      <p role="status" className={styles.error}>
        {signOutError}
      </p>
      <Button
        fullWidth
        variant="contained"
        color="error"
        loading={isSigningOut}
        className={styles.signOut}
        onClick={() => account.signOut()}
      >
        退出登录
      </Button>
    </div>
  );
}

const buttonColors: Readonly<Record<string, ButtonProps['color']>> = {
  primary: 'primary',
  danger: 'error',
  neutral: 'inherit',
};

interface RowProps {
  readonly row: AccountDetail;
  readonly account: AccountState;
}

function Row({ row: { title, value, isEmpty, button }, account }: RowProps) {
  return (
    <div className={styles.row}>
      <span className={styles.title}>{title}</span>
      <span className={isEmpty ? `${styles.value} ${styles.empty}` : styles.value}>{value}</span>
      {button && (
        <Button
          size="small"
          color={buttonColors[button.tone]}
          aria-label={`${title}：${button.label}`}
          loading={account.busyField === button.field}
          className={styles.button}
          onClick={({ currentTarget }) => account.change(button.field, currentTarget)}
        >
          {button.label}
        </Button>
      )}
    </div>
  );
}
