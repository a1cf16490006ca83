import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

const LOOKUP_LIMIT_MS = 3000;
const NAME_KEYS = ['CFBundleDisplayName', 'CFBundleName'];

export const isBundleId = (text: string): boolean => /^[A-Za-z0-9.-]+$/.test(text);

const outputOf = (program: string, args: string[]): Promise<string> =>
  promisify(execFile)(program, args, { timeout: LOOKUP_LIMIT_MS }).then(
    ({ stdout }) => stdout,
    () => '',
  );

/** Name of an installed application, which needn't be running. */
export async function appDisplayName(bundleId: string): Promise<string | undefined> {
  // The id becomes part of a query.
  if (!isBundleId(bundleId)) return undefined;
  const found = await outputOf('/usr/bin/mdfind', [`kMDItemCFBundleIdentifier == "${bundleId}"`]);
  const app = found
    .split('\n')
    .map((line) => line.trim())
    .find((line) => line.startsWith('/') && line.endsWith('.app'));
  if (!app) return undefined;
  for (const key of NAME_KEYS) {
    const name = await outputOf('/usr/bin/plutil', [
      '-extract',
      key,
      'raw',
      '-o',
      '-',
      join(app, 'Contents', 'Info.plist'),
    ]);
    if (/^\P{Cc}{1,100}$/u.test(name.trim())) return name.trim();
  }
  return undefined;
}
