import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

export const HELPER_OVERRIDE_VARIABLE = 'TAMB_SIDECAR_APP';
const HELPER_NAMES = ['Orvo Bot Helper.app', 'Orvo Bot Nightly Helper.app', 'Orvo Bot Dev Helper.app'];

export interface HelperSurroundings {
  env: Readonly<Record<string, string | undefined>>;
  execPath: string;
  moduleFolder: string;
}

export interface LocatedHelper {
  bundlePath: string;
  /** An update replaces the app's bundle, and a helper that ran from there would lose the system's permissions. */
  needsInstall: boolean;
}

function* candidates({ env, execPath, moduleFolder }: HelperSurroundings): Generator<LocatedHelper> {
  const override = env[HELPER_OVERRIDE_VARIABLE];
  if (override) yield { bundlePath: override, needsInstall: false };
  const app = /^.*?\.app(?=\/)/.exec(execPath)?.[0];
  if (app)
    for (const name of HELPER_NAMES)
      yield { bundlePath: join(app, 'Contents', 'Helpers', name), needsInstall: true };
  for (let folder = moduleFolder; ; folder = dirname(folder)) {
    for (const name of HELPER_NAMES)
      yield { bundlePath: join(folder, 'tamb', 'dist', 'native', 'sidecar', name), needsInstall: false };
    if (dirname(folder) === folder) return;
  }
}

export const locateMacHelper = (surroundings: HelperSurroundings): LocatedHelper | undefined =>
  candidates(surroundings).find(({ bundlePath }) => existsSync(bundlePath));

export const helperNameOf = (bundlePath: string): string => basename(bundlePath, '.app');

/** The helper keeps its files under its bundle identifier, or else under its name. */
export async function readSupportFolderName(bundlePath: string): Promise<string> {
  const info = await readFile(join(bundlePath, 'Contents', 'Info.plist'), 'utf8').catch(() => '');
  return (
    /<key>CFBundleIdentifier<\/key>\s*<string>(\w[\w.-]*)<\/string>/.exec(info)?.[1] ??
    helperNameOf(bundlePath)
  );
}

/** Host and daemon must agree on it: the system grants its permissions to the one copy. */
export const getSidecarInstallDir = (userData: string): string => join(userData, 'sidecar');
