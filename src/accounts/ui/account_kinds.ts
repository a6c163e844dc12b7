/*
 * Holds two tables about the accounts that can be linked. One gives the texts and the server with
 * which a CalDAV form begins; the other lists the kinds in the order shown, and its CalDAV rows
 * point into the first by the name in form. The list is narrowed to the types that have a client
 * here.
 */
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { accountSyncKey } from '../sync/account_sync.ts';

/** What the form of a new account at a CalDAV server begins with. */
export interface CalDavPreset {
  /** The title of the form. */
  readonly title: string;
  /**
   * Stands in the name field from the start and can be changed. The custom form begins with none,
   * and an empty name is not saved.
   */
  readonly displayName: string;
  readonly server: string;
  /**
   * Shown only as a placeholder, never stored as a value.
   */
  readonly usernameHint: string;
  readonly passwordHint: string;
}

/**
 * The satisfies check looks at each entry but keeps the exact keys. With a plain Record type,
 * CalDavPresetName would be any string.
 */
export const calDavPresets = {
  icloud: {
    title: '授权 iCloud 日历',
    displayName: 'iCloud 日历',
    server: 'caldav.icloud.com',
    usernameHint: 'Apple ID (如果是手机号，开头请加上+86)',
    passwordHint: 'App 专用密码',
  },
  wecom: {
    title: '授权企业微信日历',
    displayName: '企业微信',
    server: 'caldav.wecom.work',
    usernameHint: '企业微信的日历账号/用户名',
    passwordHint: '企业微信授权的密码',
  },
  qqMail: {
    title: '授权QQ邮箱日历',
    displayName: 'QQ邮箱日历',
    server: 'dav.qq.com',
    usernameHint: 'QQ邮箱地址',
    passwordHint: 'QQ邮箱 CalDAV 的授权码',
  },
  dingTalk: {
    title: '授权钉钉日历',
    displayName: '钉钉日历',
    server: 'calendar.dingtalk.com',
    usernameHint: '钉钉 CalDAV 授权的用户名',
    passwordHint: '钉钉 CalDAV 授权的密码',
  },
  feishu: {
    title: '授权飞书日历',
    displayName: '飞书日历',
    server: 'caldav.feishu.cn',
    usernameHint: '飞书 CalDAV 授权的用户名',
    passwordHint: '飞书 CalDAV 授权的密码',
  },
  wps: {
    title: '授权WPS金山日历',
    displayName: 'WPS金山日历',
    server: 'caldav.wps.cn',
    usernameHint: 'WPS CalDAV 授权的用户名',
    passwordHint: 'WPS CalDAV 授权的密码',
  },
  tencentMeeting: {
    title: '授权腾讯会议',
    displayName: '腾讯会议日历',
    server: 'cal.meeting.tencent.com',
    usernameHint: '腾讯会议的日历账号/用户名',
    passwordHint: '腾讯会议授权的密码',
  },
  custom: {
    title: '创建 CalDAV 日历账号',
    displayName: '',
    server: '',
    usernameHint: '',
    passwordHint: '',
  },
} satisfies Readonly<Record<string, CalDavPreset>>;

/**
 * Grows by itself with each new preset; the row in accountKinds has to be added by hand.
 */
export type CalDavPresetName = keyof typeof calDavPresets;

/** A kind of account that can be linked. */
export interface AccountPreset {
  /**
   * Its first character also serves as the sign of a service without an image, such as "O" for
   * Outlook.
   */
  readonly title: string;
  readonly subtitle: string;
  /**
   * Decides whether the kind is offered. Eight of the eleven rows share 'caldav', so without that
   * client at most three remain.
   */
  readonly type: CalendarAccountType;
  /** The form with which it is linked, if there is one. */
  readonly form?: CalDavPresetName;
}

/** All kinds in the order of the list. */
export const accountKinds: readonly AccountPreset[] = [
  { title: '系统日历', subtitle: '本机日历账号', type: 'system' },
  { title: 'iCloud', subtitle: 'Apple iCloud 日历', type: 'caldav', form: 'icloud' },
  { title: 'Google 日历', subtitle: 'Google 日历', type: 'google' },
  { title: 'Outlook', subtitle: 'Outlook 日历', type: 'outlook' },
  { title: '企业微信', subtitle: '企业微信日历', type: 'caldav', form: 'wecom' },
  { title: 'QQ邮箱', subtitle: 'QQ邮箱日历', type: 'caldav', form: 'qqMail' },
  { title: '钉钉', subtitle: '钉钉日历', type: 'caldav', form: 'dingTalk' },
  { title: '飞书', subtitle: '飞书日历', type: 'caldav', form: 'feishu' },
  { title: 'WPS金山', subtitle: 'WPS金山日历', type: 'caldav', form: 'wps' },
  { title: '腾讯会议', subtitle: '腾讯会议日历', type: 'caldav', form: 'tencentMeeting' },
  { title: 'CalDAV 账号', subtitle: '自定义 CalDAV 日历账号', type: 'caldav', form: 'custom' },
];

/** The kinds that can be fetched on this device. */
export function offeredAccountKinds(services: Services): readonly AccountPreset[] {
  // Asked at each call, so a client added later counts the next time. The order of the rows is
  // kept.
  const sync = services.get(accountSyncKey);
  return accountKinds.filter(({ type }) => sync.hasClient(type));
}
