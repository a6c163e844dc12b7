import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';

const name = 'corvel-calendar';
const settings = `/etc/${name}.env`;
const data = `/var/lib/${name}`;
const command = `/usr/local/bin/${name}`;
const rootPrograms = ':/usr/sbin:/sbin';
const units = `/etc/systemd/system/${name}`;

interface Installed {
  /** The folder of the sources. */
  readonly root: string;
  readonly user: string;
  readonly node: string;
}

/** Lets systemd start the service of these sources, and back it up each night. Called again, it only renews that. */
export function installService(folder: string, print: (line: string) => void): void {
  const root = resolve(folder);
  if (!existsSync('/run/systemd/system')) {
    throw new Error(
      `这里没有 systemd (there is no systemd here). 请让系统启动 (have this started): ${start(root)}`,
    );
  }
  if (process.getuid?.() !== 0) {
    throw new Error(`请以 root 身份运行 (run this as root): sudo ${start(root)} install`);
  }
  // After a plain `su`, the programs that only root uses are not found.
  process.env.PATH += rootPrograms;
  const user = ownerOf(root);
  const installed: Installed = { root, user, node: process.execPath };
  // The user of the service cannot enter root's own folder, for example.
  for (const needed of [dirname(root), installed.node]) {
    if (spawnSync('runuser', ['-u', user, '--', 'test', '-x', needed]).status !== 0) {
      throw new Error(
        `用户 ${user} 无法使用，请移到 /opt 之类的位置 (${user} cannot get there, move it): ${needed}`,
      );
    }
  }
  mkdirSync(`${data}/backups`, { recursive: true, mode: 0o700 });
  if (!existsSync(settings)) writeFileSync(settings, firstSettings, { mode: 0o600 });
  writeFileSync(command, commandText(installed), { mode: 0o755 });
  writeFileSync(`${units}.service`, serviceUnit(installed));
  writeFileSync(`${units}-backup.service`, backupUnit);
  writeFileSync(`${units}-backup.timer`, backupTimer);
  execFileSync('chown', ['-R', `${user}:`, root, settings, data]);
  run(command, 'build');
  run('systemctl', 'daemon-reload');
  run('systemctl', 'enable', `${name}.service`, `${name}-backup.timer`);
  run('systemctl', 'restart', `${name}.service`, `${name}-backup.timer`);
  print(`已启动，以后随系统启动 (started, also at boot)
设置 (settings): ${settings}，改后 (then) systemctl restart ${name}
日志 (log):      journalctl -u ${name}
命令 (commands): ${name}`);
}

function start(root: string): string {
  return `node ${join(root, 'scripts/run.mjs')} service`;
}

/** The service runs as the owner of the sources, but never as root. */
function ownerOf(root: string): string {
  const { uid } = statSync(root);
  if (uid !== 0) return execFileSync('id', ['-nu', `${uid}`], { encoding: 'utf8' }).trim();
  const user = 'calendar';
  if (spawnSync('id', [user]).status !== 0) {
    // The home folder holds only what npm keeps, which is no part of the data.
    run('useradd', '--system', '--create-home', '--home-dir', `/var/cache/${name}`, user);
  }
  return user;
}

function run(program: string, ...words: readonly string[]): void {
  const { status } = spawnSync(program, words, { stdio: 'inherit' });
  if (status !== 0) throw new Error(`没有成功 (failed): ${program} ${words.join(' ')}`);
}

const firstSettings = `DATA_FOLDER=${data}
# BEHIND_PROXY=1
# PUBLIC_URL=https://calendar.example.com
# SMTP_URL="smtps://calendar%40example.com:PASSWORD@smtp.example.com"
# MAIL_FROM=calendar@example.com
# SIGN_UP="anna@example.com ben@example.com"
`;

// The first `chown` is for files that root has changed or added: they would stop the next start.
const serviceUnit = ({ root, user, node }: Installed) => `[Unit]
Description=Corvel Calendar
Wants=network-online.target
After=network-online.target postgresql.service

[Service]
User=${user}
WorkingDirectory=${root}
ExecStartPre=+/bin/chown -R ${user}: "${root}" ${settings} ${data}
ExecStart="${node}" --env-file=${settings} scripts/run.mjs service
Restart=always
RestartSec=5

[Install]
WantedBy=multi-user.target
`;

const backupUnit = `[Unit]
Description=Backup of Corvel Calendar

[Service]
Type=oneshot
ExecStart=${command} backup
`;

const backupTimer = `[Timer]
OnCalendar=*-*-* 03:30
Persistent=true

[Install]
WantedBy=timers.target
`;

/** The script `corvel-calendar`. Root itself runs nothing that the service could have changed. */
export const commandText = ({ root, user, node }: Installed) => `#!/bin/sh
# The commands of the calendar's service, as its user and with its settings.
set -e
if [ "$(id -u)" != 0 ]; then
  command -v sudo >/dev/null || { echo '请以 root 身份运行 (run this as root)' >&2; exit 1; }
  exec sudo "$0" "$@"
fi
PATH=$PATH${rootPrograms}
here=$PWD
cd '${root}'
home=~${user}
as_user() { runuser -u ${user} -- env HOME="$home" USER=${user} INIT_CWD="$here" "$@"; }
service() { as_user '${node}' --env-file=${settings} scripts/run.mjs service "$@"; }
case "$1" in
update)
  chown -R ${user}: .
  before=$(as_user git rev-parse HEAD)
  as_user git pull --ff-only
  # What cannot run is taken back: the next start would meet it.
  service build || { as_user git reset --quiet --keep "$before"; exit 1; }
  systemctl restart ${name}
  ;;
restore)
  [ $# = 2 ] || { service help; exit 1; }
  file=$(cd "$here" && realpath -e -- "$2")
  if ! as_user test -r "$file"; then
    copy=$(as_user mktemp -p /var/tmp)
    trap 'rm -f "$copy"' EXIT
    as_user dd of="$copy" status=none <"$file"
    file=$copy
  fi
  systemctl stop ${name}
  trap 'rm -f "$copy"; systemctl start ${name}' EXIT
  service restore "$file"
  ;;
*)
  service "\${@:-help}"
  ;;
esac
`;
