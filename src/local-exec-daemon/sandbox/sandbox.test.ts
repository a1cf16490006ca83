import { execFileSync } from 'node:child_process';
import { existsSync, lstatSync, mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { create } from '@bufbuild/protobuf';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SandboxPolicySchema } from '../../proto/duzaziru/v1/agent_tools_pb.js';
import { openComputer } from '../exec/testing/testComputer.ts';
import { bubblewrapCommand } from '../sandbox-helper/bubblewrap.ts';
import { planConfinement } from '../sandbox-helper/confinement.ts';
import { seatbeltCommand } from '../sandbox-helper/seatbelt.ts';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { sandboxStore } from './buildCaches.ts';
import { prepareNodeCompileCacheFolders } from './compileCacheFolders.ts';
import { daemonMark } from './daemonMark.ts';
import { toHelperPolicy } from './helperArguments.ts';
import { closeOrphanedStandIns } from './homeStandIn.ts';
import { effectiveReadonlyPolicy } from './mergeLayers.ts';
import { fromSandboxPolicyMessage, toSandboxPolicyMessage } from './policyOfRequest.ts';
import { sandboxEnvironment, TEMP_RESTORE_VARIABLE } from './spawnSandboxed.ts';
import { STAND_IN_PREFIX } from './standInFolder.ts';

test('the administrator’s layer wins, and no layer lifts another’s restriction', () => {
  const closed = { allowAll: false, allowedDomains: [] };
  const { policy, debug } = effectiveReadonlyPolicy(
    {
      perUser: {
        disableTmpWrite: true,
        networkPolicy: { ...closed, allowAll: true },
        additionalReadonlyPaths: ['a'],
      },
      teamAdmin: { disableTmpWrite: false, networkPolicy: closed, additionalReadonlyPaths: ['b'] },
    },
    true,
  );
  expect(policy).toMatchObject({
    disableTmpWrite: true,
    networkPolicy: closed,
    additionalReadonlyPaths: ['a', 'b'],
  });
  expect(debug?.fieldSources.networkPolicy).toBe('teamAdmin');
});

test('a policy survives encoding, read paths need a read boundary, and an unknown type is refused', () => {
  const policy = {
    type: 'workspace_readwrite' as const,
    additionalReadPaths: ['/a'],
    networkPolicyStrict: false,
  };
  const bounded = { ...policy, readBoundary: 'workspace' as const };
  expect(fromSandboxPolicyMessage(toSandboxPolicyMessage(bounded)!)).toMatchObject(bounded);
  expect(toSandboxPolicyMessage(policy)).toMatchObject({
    additionalReadPaths: [],
    networkAccess: false,
  });
  expect(() => fromSandboxPolicyMessage(create(SandboxPolicySchema))).toThrow('sandbox policy');
});

test('a shell restores the path of the temporary folder exactly', () => {
  const restore = sandboxEnvironment({}, { TMPDIR: "/it's $x" })[TEMP_RESTORE_VARIABLE];
  expect(execFileSync('bash', ['-c', `${restore}; printf %s "$TMPDIR"`], { encoding: 'utf8' })).toBe(
    "/it's $x",
  );
});

test('commands are confined even if the name of the sandbox’s temporary folder is already taken', () => {
  const folder = scratchFolder({ 'theirs/file': '' });
  vi.stubEnv('TMPDIR', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const usual = sandboxStore();
  rmSync(usual, { recursive: true });
  symlinkSync('theirs', usual);
  const other = sandboxStore();
  expect([other === usual, lstatSync(other).isDirectory(), sandboxStore()]).toEqual([false, true, other]);
});

test('a dead daemon’s stand-ins in the home folder are closed, but not those of another computer', () => {
  const { home } = openComputer();
  const [pid, start, computer] = daemonMark().split('-');
  const marks = [`${pid}-${start}-${computer}`, `${pid}-0-${computer}`, `${pid}-0-00000000`, `${pid}-0`];
  const names = marks.map((mark) => `${STAND_IN_PREFIX}${mark}-x`);
  for (const name of names) mkdirSync(join(home, name, 'content'), { recursive: true });
  closeOrphanedStandIns();
  expect(names.map((name) => existsSync(join(home, name)))).toEqual([true, false, true, false]);
});

test('an old compile cache is removed once, and a linked one never', () => {
  const { home } = openComputer({
    files: { 'cache/old': '', 'other/file': '', 'node-compile-cache-cleanup.json': '7' },
  });
  const [cache, link] = [join(home, 'cache'), join(home, 'link')];
  symlinkSync('other', link);
  const log = vi.fn();
  const prepare = () =>
    prepareNodeCompileCacheFolders({ log, dirs: [cache, link], createOnly: [], policyDir: home });
  expect(prepare()).toEqual([cache]);
  writeFileSync(join(cache, 'new'), '');
  prepare();
  expect(['cache/old', 'cache/new', 'link/file'].map((path) => existsSync(join(home, path)))).toEqual([
    false,
    true,
    true,
  ]);
  expect(log.mock.calls.flat()).toEqual(
    ['starting a new cleanup record (not a record)', `removed ${cache}`, `kept ${link} (a link)`].map(
      (line) => `node compile cache: ${line}`,
    ),
  );
});

test('without bwrap, confining fails; on macOS, protections come after grants, and paths are parameters', () => {
  const workspace = join(openComputer().home, '") (allow default');
  mkdirSync(join(workspace, 'frozen'), { recursive: true });
  const confinement = planConfinement(
    toHelperPolicy({ type: 'workspace_readwrite', additionalReadonlyPaths: ['frozen'] }, workspace),
  );
  expect(() => bubblewrapCommand(confinement, ['true'], workspace, [])).toThrow('bubblewrap');

  const [, , profile, ...rest] = seatbeltCommand(confinement, ['true']);
  expect(profile).not.toMatch(/allow default|network/);
  const lastRule = /\(deny file-write\* \(subpath \(param "(\w+)"\)\)\)$/.exec(profile!);
  expect(rest).toContain(`-D${lastRule?.[1]}=${workspace}/frozen`);
});
