import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import type { FolderName } from '../../contract/life.ts';

/** Where the desktop wants an application's files. Its data may have been given a folder of their own. */
export function readFolders(
  appName: string,
  env: NodeJS.ProcessEnv,
  dataFolder: string | null,
): Record<FolderName, string> {
  const home = homedir();
  const { XDG_CONFIG_HOME: config } = env;
  // The desktop's rules say to ignore a path that isn't absolute.
  const appData = config && isAbsolute(config) ? config : join(home, '.config');
  return {
    home,
    appData,
    userData: dataFolder ?? join(appData, appName),
    downloads: readDownloads(appData, home) ?? join(home, 'Downloads'),
    temp: tmpdir(),
  };
}

/** The user's own name for the folder, in the user's own language. */
function readDownloads(config: string, home: string): string | null {
  try {
    const names = readFileSync(join(config, 'user-dirs.dirs'), 'utf8');
    const [, written] = /^\s*XDG_DOWNLOAD_DIR="(.*)"\s*$/m.exec(names) ?? [];
    const path = written?.replace(/^\$HOME(?=\/|$)/, home).replaceAll(/\\(.)/g, '$1');
    return path && isAbsolute(path) ? path : null;
  } catch {
    return null;
  }
}
