import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { isFolderPrefix, outermostOf, realPathOf } from '../sandbox/paths.ts';
import type { Confinement } from './confinement.ts';
import { homeMounts } from './homeMounts.ts';
import { socketFilter } from './socketFilter.ts';

/** The PATH isn't used, since it may lead through a folder that an earlier confined command has written. */
const PLACES = ['/usr/bin/bwrap', '/bin/bwrap', '/usr/local/bin/bwrap', '/run/current-system/sw/bin/bwrap'];

/**
 * The filter must come on a descriptor, and Node passes on only the standard three, so a shell opens it. The shell then
 * becomes the sandbox: if it stayed in between, the sandbox would outlive a daemon that is killed.
 */
const WITH_FILTER = 'exec 9<"$1"; shift; exec "$@"';

export function bubblewrapCommand(
  confinement: Confinement,
  command: string[],
  cwd: string,
  places = PLACES,
): [string, ...string[]] {
  const program = places.find((place) => existsSync(place));
  if (!program) throw new Error('The sandbox needs the program bwrap. Install the package "bubblewrap".');
  const isolation = [
    ['--unshare-all', ...(confinement.hasNetwork ? ['--share-net'] : [])],
    ['--die-with-parent', '--new-session'],
    ['--cap-drop', 'ALL'],
    ['--seccomp', '9'],
    ['--chdir', cwd],
  ];
  return [
    '/bin/sh',
    '-c',
    WITH_FILTER,
    'sandbox',
    filterFileIn(confinement.store),
    program,
    ...isolation.flat(),
    ...mountsOf(confinement).flat(),
    '--',
    ...command,
  ];
}

function filterFileIn(store: string): string {
  const path = join(store, 'socket-filter');
  const filter = socketFilter(process.arch);
  const known = attemptSync(() => readFileSync(path));
  if (!known.ok || !known.value.equals(filter)) writeFileAtomicSync(path, filter, { mode: 0o600 });
  return path;
}

/** Each mount covers those before it. */
function mountsOf({
  readable,
  workspace,
  writable,
  pinned,
  readonly,
  hidden,
  ownFolders,
  home,
  homeStandIn,
  isTmpWritable,
  hasNetwork,
}: Confinement): string[][] {
  const each = (option: string, paths: string[]) => paths.map((path) => [option, path, path]);
  const nameServers = hasNetwork ? realPathOf('/etc/resolv.conf') : undefined;
  const outermostHidden = outermostOf(hidden);
  const hiddenFolders = outermostHidden.filter((path) => statSync(path).isDirectory());
  const hiddenFiles = outermostHidden.filter((path) => !hiddenFolders.includes(path));
  const isGranted = (path: string) => writable.some((folder) => isFolderPrefix(folder, path));
  const scaffolding = [...(readable ? ['/'] : []), '/run', ...(isTmpWritable ? [] : ['/tmp'])].filter(
    (path) => !isGranted(path),
  );
  const standIn = home !== undefined && homeStandIn !== undefined ? { home, homeStandIn } : undefined;
  const isMountedAlready = (path: string) => dirname(path) === standIn?.home;
  const open = [...writable, ...pinned].toSorted().filter((path) => path !== standIn?.home);
  const isAroundHome = (path: string) => standIn !== undefined && isFolderPrefix(path, standIn.home);
  return [
    ...each('--ro-bind', readable ? [] : ['/']),
    ['--tmpfs', '/run'],
    ['--tmpfs', '/tmp'],
    ...each('--ro-bind-try', [...(readable ?? []), ...(nameServers ? [nameServers] : [])]),
    ...each('--ro-bind', [workspace]),
    ...each('--bind', open.filter(isAroundHome)),
    ...(standIn ? homeMounts(standIn, readonly) : []),
    ...each(
      '--bind',
      open.filter((path) => !isAroundHome(path) && !isMountedAlready(path)),
    ),
    ...each(
      '--ro-bind',
      readonly.filter((path) => !isMountedAlready(path)),
    ),
    ['--dev', '/dev'],
    ['--proc', '/proc'],
    // Root may write the system's settings there, even without any capability.
    ...each('--ro-bind', ['/proc/sys']),
    ...hiddenFolders.map((path) => ['--tmpfs', path]),
    ...hiddenFiles.map((path) => ['--ro-bind', '/dev/null', path]),
    ...each('--bind', ownFolders),
    ...[...hiddenFolders, ...scaffolding].map((path) => ['--remount-ro', path]),
  ];
}
