import AccountCircleOutlined from '@mui/icons-material/AccountCircleOutlined';
import PhoneIphoneRounded from '@mui/icons-material/PhoneIphoneRounded';
import googleCalendar from 'simple-icons/icons/googlecalendar.svg?url';
import iCloud from 'simple-icons/icons/icloud.svg?url';
import qq from 'simple-icons/icons/qq.svg?url';
import weChat from 'simple-icons/icons/wechat.svg?url';
import type { AccountPreset } from './account_kinds.ts';
import styles from './account_sign.module.css';

interface ServiceSign {
  /** White can be read on it. */
  readonly color: string;
  /** Without one the name begins it. */
  readonly image?: string;
}

/** By form, or by type where there is none. */
const serviceSigns: Readonly<Record<string, ServiceSign>> = {
  icloud: { color: '#1f74d4', image: iCloud },
  google: { color: '#1a6be0', image: googleCalendar },
  outlook: { color: '#0f6cbd' },
  wecom: { color: '#078147', image: weChat },
  qqMail: { color: '#a85b00', image: qq },
  dingTalk: { color: '#2563eb' },
  feishu: { color: '#0b7c73' },
  wps: { color: '#c62828' },
  tencentMeeting: { color: '#4f46e5' },
};

/** What the user knows a service by. */
export function AccountSign({ kind: { title, type, form } }: { readonly kind: AccountPreset }) {
  const { color, image } = serviceSigns[form ?? type] ?? {};
  return (
    <span
      className={styles.sign}
      style={color === undefined ? undefined : { background: color, color: 'white' }}
      aria-hidden
    >
      {image ? (
        <img src={image} alt="" />
      ) : type === 'system' ? (
        <PhoneIphoneRounded />
      ) : form === 'custom' ? (
        <AccountCircleOutlined />
      ) : (
        title.slice(0, 1)
      )}
    </span>
  );
}
