import { AccountHeader } from './account_header.tsx';
import { useAccount } from './use_account.tsx';

interface AccountLinkProps {
  /** Called before the account opens. */
  readonly onClick: () => void;
}

/** The way to the account, at the top of menus and side panels that lie over a page. */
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
