import { formatCalendarDateLabel, type PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';
import { accountDisplayName } from './display_name.ts';

/** Where the account is shown: on its page, or beside the avatar, which is a list on a phone. */
export type AccountLook = 'page' | 'popover' | 'list';

/** What can be changed of an account. */
export type AccountField = 'nickname' | 'birthday' | 'phone' | 'email' | 'weixin' | 'password';

export interface AccountDetail {
  readonly title: string;
  readonly value: string;
  readonly isEmpty?: boolean;
  readonly button?: AccountButton;
}

interface AccountButton {
  readonly field: AccountField;
  readonly label: string;
  readonly tone: 'primary' | 'danger' | 'neutral';
}

interface LookTexts {
  readonly noBirthday: string;
  readonly setPassword: string;
  readonly changePassword: string;
  /** Said after the birthday was added to the calendar. */
  readonly birthdayAdded: string;
}

const longTexts: LookTexts = {
  noBirthday: '未设置',
  setPassword: '设置密码',
  changePassword: '修改密码',
  birthdayAdded: '生日日历已添加 ✨',
};
export const accountTexts: Readonly<Record<AccountLook, LookTexts>> = {
  page: { ...longTexts, birthdayAdded: '生日日历已添加✨' },
  popover: { ...longTexts, setPassword: '设置', changePassword: '修改' },
  list: { ...longTexts, noBirthday: '未设置 · 激活人生进度 & AI更懂你' },
};

/** The birthday in words: 1990年4月5日, 农历1990年闰五月初一 */
export function formatBirthday(date: PickedDate): string {
  return `${date.isLunar ? '农历' : ''}${formatCalendarDateLabel(date, { prefix: false })}`;
}

/** The rows below the header, card by card. */
export function accountRows(
  look: AccountLook,
  user: UserProfile,
  birthday: PickedDate | null,
  hasWeChat: boolean,
): readonly (readonly AccountDetail[])[] {
  const isPage = look === 'page';
  const { noBirthday, setPassword, changePassword } = accountTexts[look];
  const qq = user.qq?.trim();
  const button = (field: AccountField, label: string, isMarked = false): AccountButton => ({
    field,
    label,
    tone: isPage || isMarked ? 'primary' : 'neutral',
  });
  const login = (
    title: string,
    field: 'phone' | 'email' | 'weixin',
    value: string,
    isVerified = true,
  ): AccountDetail => {
    if (value === '') return { title, value: '未绑定', isEmpty: true, button: button(field, '绑定') };
    const tone = isPage || !isVerified ? 'danger' : 'primary';
    return { title, value, button: { field, label: '解绑', tone } };
  };
  return [
    [
      {
        title: '昵称',
        value: accountDisplayName(user),
        button: button('nickname', '修改'),
      },
      {
        title: '生日',
        value: birthday ? formatBirthday(birthday) : noBirthday,
        isEmpty: !birthday,
        button: button('birthday', '设置', (look === 'popover') === (birthday !== null)),
      },
    ],
    [
      login('手机', 'phone', user.phone, user.phoneVerified),
      login('邮箱', 'email', user.email, user.emailVerified),
      ...(hasWeChat ? [login('微信', 'weixin', user.weixinId.trim() && '已绑定')] : []),
      ...(qq && !isPage ? [{ title: 'QQ', value: qq }] : []),
    ],
    [
      {
        title: '密码',
        value: user.hasPassword ? '已设置' : '未设置',
        isEmpty: !user.hasPassword,
        button: button(
          'password',
          user.hasPassword ? changePassword : setPassword,
          look === 'popover' && user.hasPassword,
        ),
      },
    ],
  ];
}
