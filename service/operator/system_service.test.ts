/*
 * Runs the shell command that `commandText` generates, on a pretend machine: a git origin, a clone
 * of it as the installed service, and stubs first in the PATH. The stubs for `systemctl` and
 * `node` append their arguments to a log. Each run gives its exit status and that log, so the
 * tests can compare which steps were taken and in what order.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { commandText } from './system_service.ts';

/** Programs that stand in for what only root may do. A build fails unless the sources say "good". */
const programs = {
  id: 'echo 0',
  chown: '',
  systemctl: 'echo "$@" >>"$LOG"',
  runuser: 'shift 3; exec "$@"',
  node: 'shift 2; echo "$@" >>"$LOG"; case "$*" in *build*) grep -q good version ;; *bad.db*) exit 1 ;; esac',
};

function makeMachine() {
  const folder = mkdtempSync(join(tmpdir(), 'machine-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [origin, root, bin, log] = ['origin', 'opt', 'bin', 'log'].map(name => join(folder, name)) as [
    string,
    string,
    string,
    string,
  ];
  for (const made of [origin, bin]) mkdirSync(made);
  for (const [name, text] of Object.entries(programs)) {
    writeFileSync(join(bin, name), `#!/bin/bash\n${text}\n`);
    chmodSync(join(bin, name), 0o755);
  }
  // The name and email are given here so that a commit works without any git settings on the
  // machine.
  const git = (...words: string[]) =>
    execFileSync('git', ['-C', origin, '-c', 'user.name=a', '-c', 'user.email=a@b', ...words]);
  // The text is the whole content of `version`, which the `node` stub searches for "good" during a
  // build.
  const publish = (version: string) => {
    writeFileSync(join(origin, 'version'), version);
    git('add', '.');
    git('commit', '--quiet', '-m', version);
  };
  git('init', '--quiet');
  publish('good 1');
  execFileSync('git', ['clone', '--quiet', origin, root]);
  writeFileSync(
    join(bin, 'calendar'),
    commandText({ root, user: userInfo().username, node: join(bin, 'node') }),
  );
  const run = (...words: string[]) => {
    // Emptied first, so that `did` holds the steps of this run alone.
    writeFileSync(log, '');
    const env = { ...process.env, LOG: log, PATH: `${bin}:${process.env.PATH}` };
    const { status } = spawnSync('sh', [join(bin, 'calendar'), ...words], { cwd: folder, env });
    // Cutting the folder out turns full paths into bare names such as `copy.db`. An empty log
    // gives `['']`, not an empty list.
    return { status, did: readFileSync(log, 'utf8').replaceAll(`${folder}/`, '').trim().split('\n') };
  };
  return { folder, publish, run, version: () => readFileSync(join(root, 'version'), 'utf8') };
}

test.skipIf(process.platform !== 'linux')('an update is whole, or leaves all as it was', () => {
  const { publish, run, version } = makeMachine();
  publish('good 2');
  expect(run('update')).toEqual({ status: 0, did: ['service build', 'restart corvel-calendar'] });
  publish('broken');
  // No restart follows a failed build, and the sources must be back at the version before.
  expect(run('update')).toEqual({ status: 1, did: ['service build'] });
  expect(version()).toBe('good 2');
});

test.skipIf(process.platform !== 'linux')(
  'after a restore the service runs again, also after one that fails',
  () => {
    const { folder, run } = makeMachine();
    for (const [name, status] of [
      ['copy.db', 0],
      ['bad.db', 1],
    ] as const) {
      // Empty files will do, since the `node` stub looks only at the name and fails for `bad.db`.
      writeFileSync(join(folder, name), '');
      const did = ['stop corvel-calendar', `service restore ${name}`, 'start corvel-calendar'];
      expect(run('restore', name)).toEqual({ status, did });
    }
    // A missing file is noticed before the service is stopped, so nothing is logged.
    expect(run('restore', 'missing.db')).toEqual({ status: 1, did: [''] });
    expect(run('restore')).toEqual({ status: 1, did: ['service help'] });
  },
);
