import { appVersion } from '../../app_state/app_version.ts';
import type { Device } from '../../platform/device.ts';

/** The address of a mail about an answer that should not have been given, for the user to complete. */
export function contentFeedbackMail(
  address: string,
  { clock, system }: Pick<Device, 'clock' | 'system'>,
): string {
  const lines = [
    '请描述您认为不适当的内容、问题位置与期望处理，并尽量附上聊天窗口的截图（或短视频）以便复现。',
    '',
    '—— 系统信息 ——',
    `App: Corvel日历 ${appVersion}`,
    `OS: ${system.name} ${system.version}`,
    `Time: ${clock.now.toIso().replace('T', ' ')}`,
    '',
  ];
  const subject = encodeURIComponent(`Corvel日历 内容反馈 v${appVersion}`);
  return `mailto:${address}?subject=${subject}&body=${encodeURIComponent(lines.join('\r\n'))}`;
}
