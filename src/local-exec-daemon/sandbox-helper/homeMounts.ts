import { lstatSync, readdirSync, readlinkSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { contentOf, isStandIn, noteMountedNames } from '../sandbox/standInFolder.ts';

/** Mounts the stand-in over the home folder, and the home folder's entries into the stand-in. */
export function homeMounts(
  { home, homeStandIn }: { home: string; homeStandIn: string },
  readonly: string[],
): string[][] {
  const entries = readdirSync(home)
    .filter((name) => !isStandIn(name))
    .flatMap((name) => {
      const path = join(home, name);
      // It may be gone by now, or be a network drive that doesn't answer.
      const found = attemptSync(() =>
        lstatSync(path).isSymbolicLink() ? readlinkSync(path) : statSync(path),
      );
      return found.ok
        ? [{ name, path, target: typeof found.value === 'string' ? found.value : undefined }]
        : [];
    });
  noteMountedNames(
    homeStandIn,
    entries.filter(({ target }) => target === undefined).map(({ name }) => name),
  );
  return [
    ['--bind', contentOf(homeStandIn), home],
    ...entries.map(({ path, target }) =>
      target === undefined
        ? [readonly.includes(path) ? '--ro-bind-try' : '--bind-try', path, path]
        : ['--symlink', target, path],
    ),
  ];
}
