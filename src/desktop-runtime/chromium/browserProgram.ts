import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

export const BROWSER_NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
] as const;

/** The browser that draws the app's pages: the one that `TAMB_CHROMIUM` names, else the first on the path. */
export function findBrowserProgram(env: NodeJS.ProcessEnv): string | null {
  if (env.TAMB_CHROMIUM) return isProgram(env.TAMB_CHROMIUM) ? env.TAMB_CHROMIUM : null;
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean);
  return BROWSER_NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram) ?? null;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
