import type { ManualUpdate, UpdateStatus } from '../../../contracts/host/updateStatus.ts';

type PackageUpdate = Extract<ManualUpdate, { kind: 'package' }>;
export type PackageFormat = PackageUpdate['format'];

const COMMANDS: Readonly<Record<PackageFormat, { repository: string; file: string }>> = {
  deb: { repository: 'sudo apt update && sudo apt install orvo-bot', file: 'sudo apt install ./' },
  rpm: { repository: 'sudo dnf upgrade --refresh orvo-bot', file: 'sudo dnf install ./' },
};

/** Updates the app from the repository that the package manager knows. */
export const installCommandOf = (format: PackageFormat): string => COMMANDS[format].repository;

/** Installs the package that the address leads to, once it lies in the terminal's folder. */
export function fileCommandOf({ format, url }: PackageUpdate): string | null {
  const name = url && URL.parse(url)?.pathname.split('/').at(-1);
  // It is meant to be run as root, so it holds nothing that a shell could take for anything but a name.
  return name && /^\w[\w.+-]*$/.test(name) ? COMMANDS[format].file + name : null;
}

/** How the system's package manager can bring the new version. */
export type PackageManagerLayout =
  | { kind: 'command'; format: PackageFormat; url?: string | undefined }
  /** It doesn't offer that version yet. */
  | { kind: 'behind'; format: PackageFormat }
  /** It doesn't know where the app's packages come from. */
  | { kind: 'missing'; format: PackageFormat; url?: string | undefined; command: string | null };

export function packageManagerLayoutOf({ manualUpdate }: UpdateStatus): PackageManagerLayout | null {
  if (manualUpdate?.kind !== 'package') return null;
  const { format, url, repository, isBehind } = manualUpdate;
  if (repository === 'missing') return { kind: 'missing', format, url, command: fileCommandOf(manualUpdate) };
  return isBehind ? { kind: 'behind', format } : { kind: 'command', format, url };
}
