interface ReleaseVersion {
  release: number[];
  prerelease: string[];
}

const NUMBER = '(?:0|[1-9]\\d{0,14})';
const IDENTIFIER = `(?:${NUMBER}|\\d*[A-Za-z-][0-9A-Za-z-]*)`;
const VERSION = new RegExp(`^(${NUMBER}\\.${NUMBER}\\.${NUMBER})(?:-(${IDENTIFIER}(?:\\.${IDENTIFIER})*))?$`);

/** Versions become parts of file names, so nothing else may pass for one. */
export const isReleaseVersion = (text: string): boolean => text.length <= 64 && VERSION.test(text);

function parseVersion(text: string): ReleaseVersion | null {
  const [, release, prerelease] = VERSION.exec(text) ?? [];
  return release
    ? { release: release.split('.').map(Number), prerelease: prerelease?.split('.') ?? [] }
    : null;
}

export function compareVersions(a: string, b: string): -1 | 0 | 1 {
  const [one, other] = [parseVersion(a), parseVersion(b)];
  if (!one || !other) throw new Error(`Cannot compare versions "${a}" and "${b}"`);
  for (const [index, number] of one.release.entries()) {
    const difference = signOf(number - other.release[index]!);
    if (difference) return difference;
  }
  // A release follows all that led up to it.
  if (!one.prerelease.length || !other.prerelease.length)
    return signOf(other.prerelease.length - one.prerelease.length);
  for (let index = 0; index < Math.min(one.prerelease.length, other.prerelease.length); index++) {
    const difference = compareIdentifiers(one.prerelease[index]!, other.prerelease[index]!);
    if (difference) return difference;
  }
  return signOf(one.prerelease.length - other.prerelease.length);
}

export const isNewerVersion = (a: string, b: string): boolean => compareVersions(a, b) > 0;

const signOf = (difference: number) => Math.sign(difference) as -1 | 0 | 1;

function compareIdentifiers(a: string, b: string): -1 | 0 | 1 {
  const [isNumber, isOtherNumber] = [/^\d+$/.test(a), /^\d+$/.test(b)];
  if (isNumber && isOtherNumber) return signOf(Number(a) - Number(b));
  if (isNumber !== isOtherNumber) return isNumber ? -1 : 1;
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
