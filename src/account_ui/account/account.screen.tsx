import { useContext, useState } from 'react';
import { accountEntryKey } from '../../app_state/account_entry.ts';
import { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import type { UserProfileFields } from '../../cloud/session/user_profile.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AccountPage } from './account_page.tsx';
import { AccountPopover } from './account_popover.tsx';
import { ShownAccount } from './shown_account.ts';

interface SampleProps {
  readonly profile?: Changes<UserProfileFields>;
  readonly isPopover?: boolean;
  readonly isExpired?: boolean;
}

function Sample({ profile = {}, isPopover, isExpired }: SampleProps) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => {
    const users = signedInUsers({ profile: { createdAt: 1_735_689_600, ...profile } });
    if (isExpired) users.markSessionExpired();
    const own = new Services(around).provide(userManagerKey, users);
    return own.provide(accountEntryKey, new ShownAccount(own, users));
  });
  return (
    <ServicesContext value={services}>
      {isPopover ? (
        <main style={{ width: 286, margin: 16 }}>
          <AccountPopover onLeft={() => {}} />
        </main>
      ) : (
        <main style={{ height: '100dvh' }}>
          <AccountPage />
        </main>
      )}
    </ServicesContext>
  );
}

const longName = { nickname: '安娜·玛丽亚·冯·德·霍恩施陶芬和她的所有日历', phone: '13800000000' };
const noName = { nickname: '', email: '', phone: '13800000000', hasPassword: false };

export const screen: RegisteredScreen = {
  title: '账号',
  views: {
    账号信息: () => <Sample />,
    长昵称: () => <Sample profile={longName} />,
    没有昵称: () => <Sample profile={noName} />,
    登录已过期: () => <Sample isExpired />,
    卡片: () => <Sample isPopover />,
    卡片长昵称: () => <Sample isPopover profile={longName} />,
    卡片没有昵称: () => <Sample isPopover profile={noName} />,
  },
};
