/*
 * Puts together the questions and answers of the help from what this installation can do: link
 * accounts, reach a service, ring when closed, keep data. helpGroupsOf is the entry; the constants
 * and small functions above it supply the answers that differ between cases. A question that does
 * not apply is left out by spreading an empty list, so the order of the rest stays as written.
 * Nothing is stored between calls, so changed abilities need a new call.
 */
import type { DeviceAbilities } from '../../platform/device.ts';
import { reachOf } from '../../platform/private_hosts.ts';
import { createKeys } from '../keyboard/create_keys.ts';

export interface HelpAnswer {
  readonly question: string;
  readonly answer: string;
}

interface HelpGroup {
  readonly title: string;
  readonly answers: readonly HelpAnswer[];
}

/**
 * Describes the way by a linked calendar, so it may be given only where accounts can be linked;
 * phoneAnswersOf sees to that.
 */
const linkedAnswer =
  '先在设置的“关联与导入”里，关联手机日历用的那个账号。再到“日历设置”的“日程分类”里，选这个账号的一个日历。以后新建的日程，手机上也有。';

/** How to use the app on a phone. Phones get it from the service, if they can reach that. */
function phoneAnswersOf(canLinkAccounts: boolean, service: string | undefined): readonly HelpAnswer[] {
  const question = '手机上怎么看日程？';
  // An address that means this computer is of no use on a phone, so it counts like having no
  // service. The address has to be a complete one with its scheme, since new URL throws on
  // anything it cannot parse.
  if (service && reachOf(new URL(service).hostname) !== 'this_computer') {
    const answer = `用手机浏览器打开 ${service} ，登录同一个账号。再把它添加到主屏幕，用起来就和应用一样。`;
    return [{ question, answer }];
  }
  // A list rather than an answer or null, so that the caller can spread it: with neither a
  // reachable service nor linked accounts, the question disappears.
  return canLinkAccounts ? [{ question, answer: linkedAnswer }] : [];
}

/**
 * Asked for only when keepsData is true; the browser on a phone has its own answer in
 * helpGroupsOf. A service decides first, and then canLinkAccounts changes nothing.
 */
function uploadAnswerOf(canLinkAccounts: boolean, hasCloud: boolean): string {
  if (hasCloud)
    return '不用注册。不登录时，你写的内容只存在这台电脑上。登录后会上传到云端，好让你的其他设备也有；哪些内容要同步，可以在设置的“云同步”里选。';
  // Begins with its own comma and has no full stop, because it is set into the middle of the
  // sentence below. Empty, it leaves that sentence whole.
  const linked = canLinkAccounts ? '，除非你把日程放进关联账号的日历' : '';
  return `不用注册，也不会上传。你写的内容只存在这台电脑上${linked}。`;
}

/**
 * Unlike the answer on uploading, this one is used whatever keepsData says. The cases go from most
 * to least: everything through the service, only events through a linked calendar, nothing.
 */
function syncAnswerOf(canLinkAccounts: boolean, hasCloud: boolean): string {
  if (hasCloud) return '能。在每台设备上登录同一个账号就行。点云朵图标，能看到还有什么没同步。';
  return canLinkAccounts
    ? '日程能：放进关联账号的日历就行。其他内容现在还不能，每台设备各存各的。'
    : '现在还不能，每台设备各存各的。';
}

/**
 * Included as a whole or not at all, depending on canLinkAccounts. The line breaks in the first
 * answer are part of its text, which is why its lines are not indented.
 */
const linkingGroup: HelpGroup = {
  title: '关联其他日历',
  answers: [
    {
      question: '“App 专用密码”和“授权码”在哪里？',
      answer: `不是平时登录的密码，要到各家的设置里取：
iCloud：在 account.apple.com 登录，新建一个“App 专用密码”。
QQ邮箱：在网页版的设置里打开 CalDAV 服务，会得到“授权码”。
企业微信、钉钉、飞书、WPS、腾讯会议：在日历的设置里找 CalDAV 同步，那里有用户名和密码。`,
    },
    {
      question: '显示“未能同步”怎么办？',
      answer:
        '点账号右边的“…”。改过密码的，选“编辑”重新输入；授权过期的，选“重新授权”。没传上去的修改在“未同步的更改”里，可以重试，也可以移除。',
    },
  ],
};

/**
 * Shown only when ringsWhenClosed is true.
 */
const continuousAnswer: HelpAnswer = {
  question: '怕错过，能一直响到我看见吗？',
  answer: '能。先在“声音与提醒”里打开“全局持续提醒”，再在那条日程的提醒里打开“持续提醒”。',
};

/**
 * Shared by the two answers below, of which helpGroupsOf takes exactly one: the one for windows
 * when keepsData is true, otherwise the one for browsers. The question therefore never stands
 * there twice.
 */
const smallTextQuestion = '字太小了怎么办？';
const largerWindowAnswer: HelpAnswer = {
  question: smallTextQuestion,
  answer:
    '按住 Ctrl 再按加号键（Mac 是 Command），整个日历都会变大，按减号键变小。只想让月历里的日期变大，就在设置里调“日期字号”。',
};
const largerPageAnswer: HelpAnswer = {
  question: smallTextQuestion,
  answer:
    '在浏览器里把文字或页面调大，日历会跟着变大：安卓手机在浏览器设置的“无障碍”里，iPhone 点地址栏边上的“大小”。只想让月历里的日期变大，就在设置里调“日期字号”。',
};

/**
 * Taken when keepsData is true. The doubled backslash in the Windows path gives a single one on
 * screen; written once, it would vanish from the text. As above, indenting the lines would put
 * spaces into the answer.
 */
const backupAnswer: HelpAnswer = {
  question: '怎样备份，或者换一台电脑？',
  answer: `先关掉日历，再把数据文件夹整个复制走。要恢复，或者换电脑，也先关掉日历，再用备份换掉同一个位置的文件夹。
Windows：%LOCALAPPDATA%\\corvel-calendar
macOS：~/Library/Application Support/corvel-calendar
Linux：~/.local/share/corvel-calendar`,
};

/**
 * Takes the place of backupAnswer when keepsData is false: there is no folder to copy then, and
 * the account carries the contents over.
 */
const newPhoneAnswer: HelpAnswer = {
  question: '怎样备份，或者换一部手机？',
  answer: '登录账号，内容就会自动同步。在新手机上登录同一个账号，全都在。',
};

/**
 * Follows largerPageAnswer and, like it, appears only when keepsData is false.
 */
const homeScreenAnswer: HelpAnswer = {
  question: '怎样放到手机的主屏幕上？',
  answer:
    '在浏览器的菜单里选“添加到主屏幕”，iPhone 是点分享按钮。iPhone 请先这样做，再从主屏幕打开、登录账号：只有这样才收得到通知。在浏览器里写过的内容，要在浏览器里也登录同一个账号，才能带过去。',
};

/**
 * The questions that people ask first. Each answer is true of the app as it is: whoever changes the app there changes
 * the answer, too.
 */
export const helpGroupsOf = (
  canLinkAccounts: boolean,
  /** Address of the service. */
  service: string | undefined,
  { ringsWhenClosed, keepsData }: DeviceAbilities,
): readonly HelpGroup[] => [
  {
    title: '刚开始用',
    answers: [
      {
        question: '怎样新建日程、待办或便签？',
        answer: `点“新建”或“＋”${keepsData ? `，也可以按 ${createKeys}` : ''}。在哪一页，新建的就是哪一种。`,
      },
      {
        question: '日期和时间要一项一项选吗？',
        answer: '不用。标题里直接写“明天晚上8点开会”，日期和时间就填好了。',
      },
      {
        question: '怎样回到今天？',
        answer: '点“今天”。窗口底部有导航栏时，再点一次“月历”或“日程”也行。',
      },
      {
        question: '农历生日怎么记？',
        answer: '新建时选“生日”，日期选“农历”。以后每年是公历哪一天，日历会替你算好。',
      },
      {
        question: '底部导航栏里的页面能换吗？',
        answer: '能。在设置的“底部导航栏”里挑 2 到 5 个，长按可以换位置。',
      },
      ...(keepsData ? [largerWindowAnswer] : [largerPageAnswer, homeScreenAnswer]),
    ],
  },
  {
    title: '日程和待办',
    answers: [
      {
        question: '每周重复的日程，只改其中一次行吗？',
        answer: '行。改好后保存，再选“仅编辑当前日程”，其他几次不变。',
      },
      {
        question: '课程表怎么导入？',
        answer:
          '打开“课程表”，在右上角的菜单里点“导入文件”，可以选 Excel 或 CSV 表格。有课表的照片，就点“识别课表”。',
      },
      {
        question: '日历上的“休”和“班”是什么？',
        answer: '“休”是节假日放假，“班”是调休要上班的日子。',
      },
      {
        question: '以前记的内容怎么找？',
        answer: '点放大镜，输入几个字。要找更早或更晚的，点结果下面的“搜索全部日期”。',
      },
      {
        question: '删掉的还能找回来吗？',
        answer: '不能，所以删除前都会先问一下。重要的内容，记得常备份。',
      },
    ],
  },
  ...(canLinkAccounts ? [linkingGroup] : []),
  {
    title: '提醒',
    answers: [
      {
        question: '到点没有响，是怎么回事？',
        answer: `看看设置的“声音与提醒”：“应用通知”要打开，“提醒铃声”不能是“无声音”。${ringsWhenClosed ? '电脑关机时响不了' : '应用关闭时，要登录过账号，手机也要联网'}，下次打开日历会告诉你错过了什么。`,
      },
      {
        question: ringsWhenClosed ? '关掉窗口还会提醒吗？' : '应用关闭了还会提醒吗？',
        answer: ringsWhenClosed
          ? '你同意过就会。第一次设提醒时会问你，以后在“声音与提醒”里随时能改。'
          : '登录账号并允许通知，就会。手机要联网，iPhone 还要从主屏幕打开。',
      },
      ...(ringsWhenClosed ? [continuousAnswer] : []),
    ],
  },
  {
    title: '我的数据',
    answers: [
      {
        question: '要注册账号吗？内容会上传吗？',
        answer: keepsData
          ? uploadAnswerOf(canLinkAccounts, service !== undefined)
          : '不用注册。不登录时，你写的内容只存在手机的浏览器里，清除浏览器数据时会一起删掉；iPhone 上连续七天不打开，Safari 也会删掉。重要的内容，请登录账号。',
      },
      keepsData ? backupAnswer : newPhoneAnswer,
      {
        question: '能在几台设备之间同步吗？',
        answer: syncAnswerOf(canLinkAccounts, service !== undefined),
      },
      ...(keepsData ? phoneAnswersOf(canLinkAccounts, service) : []),
      {
        question: '待办和追踪能导出成表格吗？',
        answer:
          '能。待办：在“待办”右上角的菜单里点“导出待办”。追踪：先打开一个，再在右上角的菜单里点“导出当前类别 CSV”。',
      },
    ],
  },
];
