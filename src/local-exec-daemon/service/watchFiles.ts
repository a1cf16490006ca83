import { watch } from 'node:fs';
import { basename, dirname } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';

/** Only a short cut: where the system can't watch, the next scheduled check finds the change. */
export function watchFiles(reactions: Readonly<Record<string, () => void>>): Handle {
  const watchers = Object.entries(reactions).flatMap(([path, react]) => {
    // Watches the folder, since the files are replaced and not rewritten.
    const watcher = attemptSync(() => watch(dirname(path), (_, name) => name === basename(path) && react()));
    return watcher.ok ? [watcher.value.on('error', () => {})] : [];
  });
  return { dispose: () => watchers.forEach((watcher) => watcher.close()) };
}
