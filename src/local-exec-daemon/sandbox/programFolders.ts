import { existsSync } from 'node:fs';
import { delimiter, dirname, isAbsolute, join, relative, resolve } from 'node:path';
import { isFolderPrefix, unique } from './paths.ts';

let terminalPath = '';

/**
 * Notes the PATH of the user's terminals. Start-up files set it, so an app that was started from the desktop has
 * another.
 */
export const noteTerminalPath = (path: string): void => {
  terminalPath = path;
};

/** The visible folders of the home folder from which the user's programs run. */
export function programFoldersOf(home: string, workspace: string): string[] {
  const folders = [process.env.PATH ?? '', terminalPath]
    .flatMap((path) => path.split(delimiter))
    .filter(isAbsolute)
    .map((path) => resolve(path))
    .filter((path) => path !== home && isFolderPrefix(home, path) && !relative(home, path).startsWith('.'));
  return unique(
    folders.map((folder) => {
      // It may be a Python of the user's own, for example, whose programs load the rest from beside their folder.
      const installation = dirname(folder);
      const isWhole = installation !== home && existsSync(join(installation, 'lib'));
      return isWhole && !isFolderPrefix(installation, workspace) ? installation : folder;
    }),
  );
}
