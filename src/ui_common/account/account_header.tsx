import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { deviceKey } from '../../app_state/device_services.ts';
import { useService } from '../state/services_context.tsx';
import { AccountAvatar } from './account_avatar.tsx';
import styles from './account_header.module.css';
import { usageText } from './usage_text.ts';
import { useAccount } from './use_account.tsx';

interface AccountHeaderProps {
  /** Whether the header stands above a list of rows, not on a page of its own. */
  readonly isSmall?: boolean;
  /** The line below 登录/注册, for whoever has no account here. */
  readonly invitation?: string;
  /** Makes the header a button. Without it, the header also says how long there has been an account. */
  readonly onClick?: (() => void) | undefined;
}

/** The head of a page or list that says whose account this is, or that nobody is signed in. */
export function AccountHeader({
  isSmall = false,
  invitation = '登录后同步云端日程与 AI 功能',
  onClick,
}: AccountHeaderProps) {
  const { clock } = useService(deviceKey);
  const account = useAccount();
  if (!account) return null;
  const { holder, isSignedIn } = account;
  const usage = holder && !onClick && usageText(holder.createdAt, clock.instant / 1000);
  const ended = isSignedIn ? usage : '登录已过期，请重新登录';
  const more = holder ? ended : invitation;
  const content = (
    <>
      <AccountAvatar size={isSmall ? 42 : 60} />
      <span className={styles.texts}>
        <span className={styles.name}>{holder?.name ?? '登录/注册'}</span>
        {more && <span className={styles.more}>{more}</span>}
      </span>
    </>
  );
  const className = isSmall ? `${styles.header} ${styles.small}` : styles.header;
  if (!onClick) return <div className={className}>{content}</div>;
  return (
    <ButtonBase className={className} onClick={onClick}>
      {content}
      <ChevronRightRounded className={styles.chevron} />
    </ButtonBase>
  );
}
