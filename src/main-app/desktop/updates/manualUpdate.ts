import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { ManualUpdate } from '../../../contracts/host/updateStatus.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { isReleaseVersion } from './versions.ts';
import type { LinuxInstallKind, PackageFormat } from '../../../main-core/environment/installKind.ts';

type DownloadFormat = PackageFormat | 'AppImage';

/** Where people find a file to install by hand. Null for a computer that none is made for. */
export const linuxDownloadUrl = (format: DownloadFormat, arch: string): string | null =>
  arch === 'x64' || arch === 'arm64' ? `${outsideAddresses.downloads}linux-${arch}/orvo-bot.${format}` : null;

/** How people update an app that can't do it by itself. */
export function manualUpdateOf(
  install: LinuxInstallKind | null,
  urlOf: (format: DownloadFormat) => string | null,
): ManualUpdate | null {
  if (!install) return null;
  if (install.kind === 'package-managed') {
    const { packageFormat: format, hasPackageRepo } = install;
    const url = urlOf(format);
    return {
      kind: 'package',
      format,
      ...(url && { url }),
      repository: hasPackageRepo ? 'present' : 'missing',
    };
  }
  const url = urlOf('AppImage');
  return url ? { kind: 'download', url } : null;
}

interface CandidateQuery {
  command: readonly [program: string, ...args: string[]];
  /** The version in the command's output. */
  form: RegExp;
}

const QUERIES: Record<PackageFormat, CandidateQuery> = {
  deb: { command: ['apt-cache', 'policy', 'orvo-bot'], form: /^ *Candidate: *(\S+)/m },
  rpm: {
    command: ['dnf', '--quiet', 'repoquery', '--latest-limit=1', '--queryformat=%{version}\\n', 'orvo-bot'],
    form: /^(\S+)\s*$/m,
  },
};

const run = promisify(execFile);

export interface CandidateProbe {
  timeoutMs?: number;
  signal?: AbortSignal;
  clock?: Clock;
  env?: NodeJS.ProcessEnv;
}

/** The version that the package manager would install now, or null when it can't say. */
export async function probePackageManagerCandidate(
  format: PackageFormat,
  { timeoutMs = 10_000, signal, clock = realClock, env = process.env }: CandidateProbe = {},
): Promise<string | null> {
  const { command, form } = QUERIES[format];
  const [program, ...args] = command;
  const deadline = createDeadlinePolicy({ name: 'tamb-package-manager-probe', timeoutMs, clock });
  const output = await deadline
    .run(
      // In any other language, the command words its answer differently.
      (ending) => run(program, args, { env: { ...env, LC_ALL: 'C' }, signal: ending, killSignal: 'SIGKILL' }),
      signal,
    )
    .then(({ stdout }) => stdout)
    // A package manager that fails, hangs or isn't there has nothing to offer.
    .catch(() => '');
  // Packages mark what comes before a release by "~".
  const version = form.exec(output)?.[1]?.replace('~', '-');
  return version && isReleaseVersion(version) ? version : null;
}
