import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { RingAnswers } from '../../device/reminders/host_reminders.ts';
import type { PlannedReminder } from '../../src/platform/reminders.ts';

/** Texts go to the programs as values or in their environment, never as part of a command. */
interface NoticeProgram {
  readonly command: string;
  readonly values: readonly string[];
  /** For older versions, which refuse what they do not know. */
  readonly plainValues?: readonly string[];
  readonly environment?: Readonly<Record<string, string>>;
}

const appName = 'Corvel日历';
/** In characters. No desktop shows more, and programs take only so much. */
const longestText = 1_000;

const macScript = [
  'on run texts',
  'display notification (item 2 of texts) with title (item 1 of texts)',
  'end run',
].flatMap(line => ['-e', line]);

const windowsScript = `
$manager = [Windows.UI.Notifications.ToastNotificationManager, Windows.UI.Notifications, ContentType = WindowsRuntime]
$kind = [Windows.UI.Notifications.ToastTemplateType]::ToastText02
$content = $manager::GetTemplateContent($kind)
$texts = $content.GetElementsByTagName('text')
$texts.Item(0).AppendChild($content.CreateTextNode($env:NOTICE_TITLE)) | Out-Null
$texts.Item(1).AppendChild($content.CreateTextNode($env:NOTICE_BODY)) | Out-Null
$id = '{1AC14E77-02E7-4E5D-B744-2EB1AE5198B7}\\WindowsPowerShell\\v1.0\\powershell.exe'
$manager::CreateToastNotifier($id).Show([Windows.UI.Notifications.ToastNotification]::new($content))
`;

/** Shows notices with what the system has for that. */
export class DesktopNotices {
  private readonly shown = new Map<string, ChildProcess>();

  isAvailable(): boolean {
    const { DBUS_SESSION_BUS_ADDRESS, DISPLAY, WAYLAND_DISPLAY } = process.env;
    if (process.platform !== 'linux') return process.platform === 'darwin' || process.platform === 'win32';
    const hasDesktop = Boolean(DBUS_SESSION_BUS_ADDRESS || DISPLAY || WAYLAND_DISPLAY);
    return hasDesktop && isOnPath('notify-send');
  }

  show(reminder: PlannedReminder, answers: RingAnswers): void {
    if (!this.isAvailable()) return;
    this.hide(reminder.id);
    this.start(reminder, answers, programFor(reminder));
  }

  /** Ended otherwise, the program would leave its notice behind. */
  hide(id: string): void {
    this.shown.get(id)?.kill('SIGINT');
    this.shown.delete(id);
  }

  private start(reminder: PlannedReminder, answers: RingAnswers, program: NoticeProgram): void {
    const { command, values, plainValues, environment } = program;
    const child = spawn(command, values, {
      stdio: ['ignore', 'pipe', 'ignore'],
      windowsHide: true,
      env: { ...process.env, ...environment },
    });
    this.shown.set(reminder.id, child);
    child.on('error', error => console.error('[DesktopNotices]', error.message));
    let answer = '';
    child.stdout.setEncoding('utf8').on('data', (text: string) => {
      answer += text;
    });
    child.on('close', code => {
      if (this.shown.get(reminder.id) !== child) return;
      this.shown.delete(reminder.id);
      const name = answer.trim();
      if (name === 'stop' || name === 'snooze') answers[name]();
      else if (name !== '') answers.open();
      else if (code && plainValues) this.start(reminder, answers, { command, values: plainValues });
      // Of one that failed nobody has seen anything: the next window tells of it.
      else if (code === 0 && !reminder.isContinuous) answers.seen();
    });
  }
}

function programFor({ isContinuous, ...texts }: PlannedReminder): NoticeProgram {
  const [title, body] = [shownOf(texts.title), shownOf(texts.body)];
  switch (process.platform) {
    case 'darwin':
      return { command: 'osascript', values: [...macScript, '--', title, body] };
    case 'win32':
      return {
        command: 'powershell',
        values: ['-NoProfile', '-NonInteractive', '-Command', windowsScript],
        environment: { NOTICE_TITLE: title, NOTICE_BODY: body },
      };
    default: {
      const actions = isContinuous ? ['--action=stop=停止', '--action=snooze=5 分钟后'] : [];
      const plainValues = [
        `--urgency=${isContinuous ? 'critical' : 'normal'}`,
        '--',
        title,
        withoutMarkup(body),
      ];
      return {
        command: 'notify-send',
        values: [`--app-name=${appName}`, '--action=default=打开', ...actions, ...plainValues],
        plainValues,
      };
    }
  }
}

/** Nor do programs take a NUL. */
function shownOf(text: string): string {
  return text.slice(0, longestText).replaceAll('\0', '');
}

/** Desktops read some marks in the body. */
function withoutMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}

export function isOnPath(program: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some(folder => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
