import { existsSync, statSync } from 'node:fs';
import { liesIn, realPathOf } from '../sandbox/paths.ts';
import type { Confinement } from './confinement.ts';
import { socketFilter } from './socketFilter.ts';

/** Never the PATH, which may lead through a folder that an earlier confined command has written. */
const PLACES = ['/usr/bin/bwrap', '/bin/bwrap', '/usr/local/bin/bwrap', '/run/current-system/sw/bin/bwrap'];

/** The filter must come on a descriptor, and Node passes on none but the standard three. */
const WITH_FILTER = 'exec 8<&0; filter=$1; shift; printf "$filter" | exec "$@" 9<&0 <&8 8<&-';

export function bubblewrapCommand(
  confinement: Confinement,
  command: string[],
  cwd: string,
  places = PLACES,
): [string, ...string[]] {
  const program = places.find((place) => existsSync(place));
  if (!program) throw new Error('The sandbox needs the program bwrap. Install the package "bubblewrap".');
  const filter = [...socketFilter(process.arch)]
    .map((byte) => `\\${byte.toString(8).padStart(3, '0')}`)
    .join('');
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
    filter,
    program,
    ...isolation.flat(),
    ...mountsOf(confinement).flat(),
    '--',
    ...command,
  ];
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
  isTmpWritable,
  hasNetwork,
}: Confinement): string[][] {
  const each = (option: string, paths: string[]) => paths.map((path) => [option, path, path]);
  const nameServers = hasNetwork ? realPathOf('/etc/resolv.conf') : undefined;
  const outermostHidden = hidden.filter(
    (path) => !hidden.some((other) => other !== path && liesIn(other, path)),
  );
  const hiddenFolders = outermostHidden.filter((path) => statSync(path).isDirectory());
  const hiddenFiles = outermostHidden.filter((path) => !hiddenFolders.includes(path));
  const isGranted = (path: string) => writable.some((folder) => liesIn(folder, path));
  const scaffolding = [...(readable ? ['/'] : []), '/run', ...(isTmpWritable ? [] : ['/tmp'])].filter(
    (path) => !isGranted(path),
  );
  return [
    ...each('--ro-bind', readable ? [] : ['/']),
    ['--tmpfs', '/run'],
    ['--tmpfs', '/tmp'],
    ...each('--ro-bind-try', [...(readable ?? []), ...(nameServers ? [nameServers] : [])]),
    ...each('--ro-bind', [workspace]),
    ...each('--bind', [...writable.toSorted(), ...pinned]),
    ...each('--ro-bind', readonly),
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
