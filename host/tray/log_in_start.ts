import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { readFileIfAny, replaceFile } from '../device/disk.ts';
import { appName } from './tray_icon.ts';

/** Where a system keeps what it starts when the user logs in, and the form that a command has there. */
interface LogInEntry {
  write(command: string): Promise<void>;
  read(): Promise<string | null>;
  remove(): Promise<void>;
  commandOf(values: readonly string[]): string;
}

/** Starts the app when the user logs in. What the system has of it is what counts: the user may remove it there. */
export class LogInStart {
  /** As it was when last looked at. */
  isOn = false;
  private readonly command: string;

  constructor(
    dataFolder: string,
    script: string,
    private readonly entry = entryOn(process.platform, nameFor(dataFolder)),
  ) {
    this.command = entry.commandOf([process.execPath, script, '--background', '--data', dataFolder]);
  }

  async look(): Promise<boolean> {
    const stored = await this.entry.read();
    // So desktops switch it off in their settings.
    this.isOn = stored !== null && !/^(Hidden=true|X-GNOME-Autostart-enabled=false)/m.test(stored);
    // The app or Node.js may lie elsewhere since.
    if (this.isOn && !stored?.includes(this.command)) await this.entry.write(this.command);
    return this.isOn;
  }

  async switch(isOn: boolean): Promise<void> {
    await (isOn ? this.entry.write(this.command) : this.entry.remove());
    this.isOn = isOn;
  }
}

/** Each data folder has an entry of its own. */
function nameFor(dataFolder: string): string {
  return `corvel-calendar-${createHash('sha256').update(dataFolder).digest('hex').slice(0, 8)}`;
}

export function entryOn(system: NodeJS.Platform, name: string, home = homedir()): LogInEntry {
  if (system === 'win32') return runEntry(name);
  if (system === 'darwin') {
    return fileEntry(
      join(home, 'Library', 'LaunchAgents', `${name}.plist`),
      values => values.map(value => `<string>${escapedXml(value)}</string>`).join(''),
      command => `<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0"><dict>
<key>Label</key><string>${name}</string>
<key>RunAtLoad</key><true/>
<key>ProgramArguments</key><array>${command}</array>
</dict></plist>
`,
    );
  }
  const settings = process.env.XDG_CONFIG_HOME || join(home, '.config');
  return fileEntry(
    join(settings, 'autostart', `${name}.desktop`),
    // Escaped twice: as a value in quotes, and as a line of the file.
    values =>
      values
        .map(value => `"${value.replaceAll(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`)
        .join(' ')
        .replaceAll('\\', '\\\\')
        .replaceAll('\n', '\\n'),
    command => `[Desktop Entry]\nType=Application\nName=${appName}\nExec=${command}\n`,
  );
}

function fileEntry(
  path: string,
  commandOf: LogInEntry['commandOf'],
  contentOf: (command: string) => string,
): LogInEntry {
  return {
    commandOf,
    async write(command) {
      await mkdir(dirname(path), { recursive: true });
      await replaceFile(path, contentOf(command));
    },
    async read() {
      const content = await readFileIfAny(path);
      return content && new TextDecoder().decode(content);
    },
    remove: () => rm(path, { force: true }),
  };
}

function runEntry(name: string): LogInEntry {
  const key = "'HKCU:\\Software\\Microsoft\\Windows\\CurrentVersion\\Run' -Name $env:ENTRY_NAME";
  const run = async (script: string, command = '') => {
    const env = { ...process.env, ENTRY_NAME: name, ENTRY_COMMAND: command };
    const values = ['-NoProfile', '-NonInteractive', '-Command', script];
    return (await promisify(execFile)('powershell', values, { env, windowsHide: true })).stdout.trim();
  };
  return {
    // Paths hold no quotes there. Without the first program there would be a window of the console.
    commandOf: values => ['conhost --headless', ...values.map(value => `"${value}"`)].join(' '),
    write: async command => void (await run(`Set-ItemProperty ${key} -Value $env:ENTRY_COMMAND`, command)),
    read: async () => (await run(`(Get-ItemProperty ${key} -ErrorAction Ignore).$env:ENTRY_NAME`)) || null,
    remove: async () => void (await run(`Remove-ItemProperty ${key} -ErrorAction Ignore`)),
  };
}

function escapedXml(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}
