import AccountCircleOutlined from '@mui/icons-material/AccountCircleOutlined';
import PhoneIphoneRounded from '@mui/icons-material/PhoneIphoneRounded';
import googleCalendar from 'simple-icons/icons/googlecalendar.svg?url';
import iCloud from 'simple-icons/icons/icloud.svg?url';
import qq from 'simple-icons/icons/qq.svg?url';
import weChat from 'simple-icons/icons/wechat.svg?url';
import type { AccountPreset } from './account_kinds.ts';
import styles from './account_sign.module.css';

interface ServiceSign {
  /** White text can be read on this colour. */
  readonly color: string;
  /** Without an image, the sign is the first letter of the title. */
  readonly image?: string;
}

/** Signs by form, or by type where there is no form. */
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

/** Shows the sign by which the user knows a service. */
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
