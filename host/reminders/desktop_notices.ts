import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { RingAnswers } from '../../device/reminders/host_reminders.ts';
import type { PlannedReminder } from '../../src/platform/reminders.ts';

type Notice = Pick<PlannedReminder, 'id' | 'title' | 'body' | 'isContinuous'>;

/** A program that shows a notice. Texts go to it as values or in its environment, never as part of a command. */
interface NoticeProgram {
  readonly command: string;
  readonly values: readonly string[];
  /** Values for older versions, which refuse what they do not know. */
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

/**
 * Shows a notice beside an icon, as a script hears of no press on any other. Such a notice shows no empty text, and
 * goes with the input.
 */
const windowsScript = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$icon = [Windows.Forms.NotifyIcon]::new()
$icon.Icon = [Drawing.SystemIcons]::Information
$icon.Text = $env:NOTICE_APP
$icon.Visible = $true
$close = { $icon.Dispose(); [Windows.Forms.Application]::Exit() }
$icon.add_BalloonTipClicked({ [Console]::WriteLine('default'); & $close })
$icon.add_BalloonTipClosed($close)
$end = [Console]::OpenStandardInput().ReadAsync([byte[]]::new(1), 0, 1)
$timer = [Windows.Forms.Timer]::new()
$timer.Interval = 500
$timer.add_Tick({ if ($end.IsCompleted) { & $close } })
$timer.Start()
$icon.ShowBalloonTip(10000, $env:NOTICE_TITLE, $env:NOTICE_BODY + ' ', 'None')
[Windows.Forms.Application]::Run()
`;

/**
 * Shows notices with what the system has for that. Nobody knows whether one that was not pressed has been seen, so the next
 * window tells of it again. On macOS a press cannot be heard of.
 */
export class DesktopNotices {
  private readonly shown = new Map<string, ChildProcess>();

  isAvailable(): boolean {
    const { DBUS_SESSION_BUS_ADDRESS, DISPLAY, WAYLAND_DISPLAY } = process.env;
    if (process.platform !== 'linux') return process.platform === 'darwin' || process.platform === 'win32';
    const hasDesktop = Boolean(DBUS_SESSION_BUS_ADDRESS || DISPLAY || WAYLAND_DISPLAY);
    return hasDesktop && isOnPath('notify-send');
  }

  show(reminder: Notice, answers: RingAnswers): void {
    if (!this.isAvailable()) return;
    this.hide(reminder.id);
    this.start(reminder, answers, programFor(reminder));
  }

  /** Hides a notice. Ended otherwise, its program would leave it behind. */
  hide(id: string): void {
    const program = this.shown.get(id);
    program?.stdin?.end();
    if (process.platform !== 'win32') program?.kill('SIGINT');
    this.shown.delete(id);
  }

  private start(reminder: Notice, answers: RingAnswers, program: NoticeProgram): void {
    const { command, values, plainValues, environment } = program;
    const child = spawn(command, values, {
      stdio: ['pipe', 'pipe', 'ignore'],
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
    });
  }
}

function programFor({ isContinuous, ...texts }: Notice): NoticeProgram {
  const [title, body] = [shownOf(texts.title), shownOf(texts.body)];
  switch (process.platform) {
    case 'darwin':
      return { command: 'osascript', values: [...macScript, '--', title, body] };
    case 'win32':
      return {
        command: 'powershell',
        values: ['-NoProfile', '-NonInteractive', '-Command', windowsScript],
        environment: { NOTICE_APP: appName, NOTICE_TITLE: title, NOTICE_BODY: body },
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

/** A text as programs take it: not too long, and without a NUL. */
function shownOf(text: string): string {
  return text.slice(0, longestText).replaceAll('\0', '');
}

/** Desktops read some characters in the body as marks. */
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
