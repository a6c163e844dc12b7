import Button from '@mui/material/Button';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { AccountDetails } from './account_details.tsx';
import styles from './account_page.module.css';
import { useAccountState } from './use_account_state.tsx';

/** 账号信息 */
export function AccountPage() {
  const { close } = usePageFrame();
  const account = useAccountState('page', close);
  return (
    <div className={styles.page}>
      <PageHeader title="账号信息" />
      {account.user ? (
        <div className={styles.content}>
          <AccountDetails account={account} look="page" />
          <Button color="error" className={styles.delete} onClick={() => account.deleteAccount()}>
            删除账号
          </Button>
        </div>
      ) : (
        <Button variant="contained" className={styles.signIn} onClick={() => account.signIn()}>
          登录 / 注册
        </Button>
      )}
    </div>
  );
}
