import type { Confinement } from './confinement.ts';

const BASE_RULES = `(version 1)
(deny default)
(allow process-exec process-fork sysctl-read file-read-metadata ipc-posix-sem)
(allow signal process-info* (target same-sandbox))
(allow file-read* (literal "/") (subpath "/dev"))
(allow file-write-data file-ioctl (literal "/dev/null") (literal "/dev/zero") (subpath "/dev/fd"))
(allow mach-lookup (global-name "com.apple.system.opendirectoryd.libinfo"))`;

/** Internet addresses, name lookup and certificates; no other local socket. */
const NETWORK_RULES = `(allow network-outbound (remote ip) (literal "/private/var/run/mDNSResponder"))
(allow network-inbound network-bind (local ip))
(allow system-socket)
(allow mach-lookup (global-name "com.apple.SystemConfiguration.configd") (global-name "com.apple.SystemConfiguration.DNSConfiguration") (global-name "com.apple.trustd.agent") (global-name "com.apple.SecurityServer"))`;

/** Confinement on macOS. The last matching rule wins. Paths go in as parameters, so none can add a rule. */
export function seatbeltCommand(
  { readable, workspace, writable, pinned, readonly, hidden, ownFolders, home, hasNetwork }: Confinement,
  command: string[],
): [string, ...string[]] {
  const parameters = home ? [`-DHOME=${home}`] : [];
  const rules = (action: string, paths: string[], match = 'subpath') =>
    paths.map((path) => {
      const name = `PATH_${parameters.length}`;
      parameters.push(`-D${name}=${path}`);
      return `(${action} (${match} (param "${name}")))`;
    });
  const profile = [
    BASE_RULES,
    ...rules('allow file-read*', [...(readable ?? ['/']), workspace]),
    ...rules('allow file-read* file-write*', writable),
    ...rules('deny file-write-unlink', [...writable, ...pinned], 'literal'),
    ...rules('deny file-write*', readonly),
    // Hidden entries of the home folder, even those that don't exist yet.
    ...(home ? [`(deny file-write* (regex (string-append "^" (regex-quote (param "HOME")) "/[.]")))`] : []),
    ...rules('deny file-read-data file-write*', hidden),
    ...rules('allow file-read-data file-read* file-write*', ownFolders),
    ...(hasNetwork ? [NETWORK_RULES] : []),
  ];
  return ['/usr/bin/sandbox-exec', '-p', profile.join('\n'), ...parameters, '--', ...command];
}
