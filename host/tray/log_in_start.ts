import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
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
  /** Whether the app was to be started at log-in when last looked at. */
  isOn = false;
  private readonly command: string;

  constructor(
    dataFolder: string,
    script: string,
    private readonly entry = entryOn(process.platform, nameFor(dataFolder), { dataFolder }),
  ) {
    this.command = entry.commandOf([process.execPath, script, '--background', '--data', dataFolder]);
  }

  async look(): Promise<boolean> {
    const stored = await this.entry.read();
    // By such a line desktops switch an entry off in their settings.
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

export function entryOn(
  system: NodeJS.Platform,
  name: string,
  { home = homedir(), dataFolder = '' }: { readonly home?: string; readonly dataFolder?: string } = {},
): LogInEntry {
  if (system === 'win32') return runEntry(name, dataFolder);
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

/** Windows starts no command that is longer. */
const longestCommand = 260;

function runEntry(name: string, dataFolder: string): LogInEntry {
  let opener: { readonly path: string; readonly script: string } | null = null;
  const key = "'HKCU:\\Software\\Microsoft\\Windows\\CurrentVersion\\Run' -Name $env:ENTRY_NAME";
  const run = async (script: string, command = '') => {
    const env = { ...process.env, ENTRY_NAME: name, ENTRY_COMMAND: command };
    const values = ['-NoProfile', '-NonInteractive', '-Command', script];
    return (await promisify(execFile)('powershell', values, { env, windowsHide: true })).stdout.trim();
  };
  return {
    commandOf(values) {
      const command = hiddenCommand(values);
      if (command.length < longestCommand) return command;
      const [program = '', start = '', ...others] = values;
      const lines = [
        `process.argv.push(...${JSON.stringify(others)});`,
        `await import(${JSON.stringify(pathToFileURL(start).href)});`,
      ];
      const script = `${lines.join('\n')}\n`;
      // By its name the entry tells whether the script still is what is to be started.
      const hash = createHash('sha256').update(script).digest('hex').slice(0, 8);
      opener = { path: join(dataFolder, `start_${hash}.mjs`), script };
      return hiddenCommand([program, opener.path]);
    },
    async write(command) {
      if (opener) await replaceFile(opener.path, opener.script);
      await run(`Set-ItemProperty ${key} -Value $env:ENTRY_COMMAND`, command);
    },
    read: async () => (await run(`(Get-ItemProperty ${key} -ErrorAction Ignore).$env:ENTRY_NAME`)) || null,
    remove: async () => void (await run(`Remove-ItemProperty ${key} -ErrorAction Ignore`)),
  };
}

/** A command without a window of the console, which its first program prevents. Paths hold no quotes on Windows. */
function hiddenCommand(values: readonly string[]): string {
  return ['conhost --headless', ...values.map(value => `"${value}"`)].join(' ');
}

function escapedXml(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}
