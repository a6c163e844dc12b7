import { AccountHeader } from './account_header.tsx';
import { useAccount } from './use_account.tsx';

interface AccountLinkProps {
  /** Before the account opens. */
  readonly onClick: () => void;
}

/** At the top of menus and side panels that lie over a page. */
export function AccountLink({ onClick }: AccountLinkProps) {
  const account = useAccount();
  return (
    <AccountHeader
      isSmall
      invitation="点击登录，同步云端数据"
      onClick={() => {
        onClick();
        account?.open();
      }}
    />
  );
}
