/*
 * Shows the icon through a child process that runs a script of the system, and talks with it by
 * lines of text. The picture, the name and the menu labels go in as environment variables; "ready"
 * and the presses come back on standard output. show starts the process once and stops it by
 * closing its input. start attaches the listeners that turn lines into presses and keep hasPlace
 * in step with the process.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { appName, menuEntries, type TrayIcon, type TrayPresses } from './tray_icon.ts';

/**
 * Both scripts say "ready", and then for each press "icon", perhaps with its place, or the number of an entry of the
 * menu. They end with their input.
 */
const windowsScript = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$icon = [Windows.Forms.NotifyIcon]::new()
$icon.Icon = [Drawing.Icon]::FromHandle([Drawing.Bitmap]::new($env:TRAY_PICTURE).GetHicon())
$icon.Text = $env:TRAY_NAME
$icon.ContextMenuStrip = [Windows.Forms.ContextMenuStrip]::new()
$entries = $icon.ContextMenuStrip.Items
$env:TRAY_MENU.Split('|') | ForEach-Object { $entries.Add($_) | Out-Null }
$icon.ContextMenuStrip.add_ItemClicked({ [Console]::WriteLine($entries.IndexOf($_.ClickedItem)) })
$icon.add_MouseClick({ if ($_.Button -eq 'Left') { $at = [Windows.Forms.Cursor]::Position; [Console]::WriteLine("icon $($at.X) $($at.Y)") } })
$icon.Visible = $true
$end = [Console]::OpenStandardInput().ReadAsync([byte[]]::new(1), 0, 1)
$timer = [Windows.Forms.Timer]::new()
$timer.Interval = 500
$timer.add_Tick({ if ($end.IsCompleted) { $icon.Dispose(); [Windows.Forms.Application]::Exit() } })
$timer.Start()
[Console]::WriteLine('ready')
[Windows.Forms.Application]::Run()
`;

/**
 * The tag of each entry is its index from 0, the same as in menuEntries, so the printed number can
 * be looked up directly. A press here tells no place. Any event on the input, its end included,
 * terminates the app, so nothing may be written to it. The line break in say is escaped twice,
 * because the template would otherwise put a real one inside the quoted string.
 */
const macScript = `
ObjC.import('Cocoa');
const app = $.NSApplication.sharedApplication;
const given = name => $.NSProcessInfo.processInfo.environment.objectForKey(name);
const output = $.NSFileHandle.fileHandleWithStandardOutput;
const say = text => output.writeData($(text + '\\n').dataUsingEncoding($.NSUTF8StringEncoding));
const item = $.NSStatusBar.systemStatusBar.statusItemWithLength($.NSSquareStatusItemLength);
const menu = $.NSMenu.alloc.init;
const method = implementation => ({ types: ['void', ['id']], implementation });
ObjC.registerSubclass({ name: 'TrayPresses', methods: {
  'press:': method(() => app.currentEvent.type == 4 ? item.popUpStatusItemMenu(menu) : say('icon')),
  'choose:': method(entry => say(entry.tag)),
  'end:': method(() => app.terminate(null)),
} });
const presses = $.TrayPresses.alloc.init;
ObjC.unwrap(given('TRAY_MENU')).split('|').forEach((label, index) => {
  const entry = menu.addItemWithTitleActionKeyEquivalent(label, 'choose:', '');
  entry.target = presses;
  entry.tag = index;
});
item.button.image = $.NSImage.alloc.initWithContentsOfFile(given('TRAY_PICTURE'));
item.button.image.size = $.NSMakeSize(18, 18);
item.button.toolTip = given('TRAY_NAME');
item.button.target = presses;
item.button.action = 'press:';
item.button.sendActionOn($.NSEventMaskLeftMouseUp | $.NSEventMaskRightMouseUp);
const input = $.NSFileHandle.fileHandleWithStandardInput;
$.NSNotificationCenter.defaultCenter.addObserverSelectorNameObject(presses, 'end:', 'NSFileHandleDataAvailableNotification', input);
input.waitForDataInBackgroundAndNotify;
say('ready');
app.run;
`;

/**
 * Any other platform has no command, and start then gives null without running anything.
 */
const commands: Partial<Record<NodeJS.Platform, readonly [string, ...string[]]>> = {
  darwin: ['osascript', '-l', 'JavaScript', '-e', macScript],
  win32: ['powershell', '-NoProfile', '-NonInteractive', '-Command', windowsScript],
};

/** An icon that a script of the system shows. */
export class ScriptIcon implements TrayIcon {
  hasPlace = true;
  private script: ChildProcess | null = null;

  constructor(
    private readonly picture: string,
    private readonly presses: TrayPresses,
    private readonly command = commands[process.platform],
  ) {}

  show(isShown: boolean): void {
    // Keeps a process that is already there, so switching on twice does not show two icons.
    if (isShown) this.script ??= this.start();
    else this.script?.stdin?.end();
    // Must be cleared before the process closes, which happens later: its close listener then sees
    // that the script was let go on purpose and leaves hasPlace as it is.
    if (!isShown) this.script = null;
  }

  private start(): ChildProcess | null {
    if (!this.command) return null;
    const [program, ...values] = this.command;
    const script = spawn(program, values, {
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
      env: {
        ...process.env,
        TRAY_PICTURE: this.picture,
        TRAY_NAME: appName,
        TRAY_MENU: menuEntries.map(({ label }) => label).join('|'),
      },
    });
    // Without an answer there is no icon.
    this.hasPlace = false;
    // At most one of the three cases fits a line from the scripts. "icon -8 1060" gives a place,
    // and as a number it is NaN, which finds no entry; "1" finds the second entry and quits. The
    // coordinates are still text when they are tested, so "0" counts as given.
    createInterface(script.stdout).on('line', line => {
      if (line === 'ready') this.hasPlace = true;
      const [isIcon, x, y] = /^icon(?: (-?\d+) (-?\d+))?$/.exec(line) ?? [];
      if (isIcon) this.presses.openCalendar(x && y ? { x: Number(x), y: Number(y) } : null);
      const entry = menuEntries[Number(line)];
      if (entry) this.presses[entry.press]();
    });
    // Without this listener a program that cannot be started would throw an uncaught error in the
    // app. As it never says "ready", hasPlace stays false.
    script.on('error', error => console.error('[ScriptIcon]', error.message));
    script.on('close', () => {
      // Only the current script may take the place away. One that ends late, after a newer one has
      // started, must not.
      if (this.script === script) this.hasPlace = false;
    });
    return script;
  }
}
