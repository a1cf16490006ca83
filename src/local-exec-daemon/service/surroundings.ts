import { watch } from 'node:fs';
import { networkInterfaces } from 'node:os';
import { basename, dirname } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';

/** Only a short cut: where the system can't watch, the next scheduled check finds the change. */
export function watchFiles(reactions: Readonly<Record<string, () => void>>): Handle {
  const watchers = Object.entries(reactions).flatMap(([path, react]) => {
    // The folder, since the files are replaced and not rewritten.
    const watcher = attemptSync(() => watch(dirname(path), (_, name) => name === basename(path) && react()));
    return watcher.ok ? [watcher.value.on('error', () => {})] : [];
  });
  return { dispose: () => watchers.forEach((watcher) => watcher.close()) };
}

/** Tells whether this computer's addresses have changed since it was last asked. */
export function createNetworkChangeCheck(): () => boolean {
  const read = () => {
    const interfaces = attemptSync(networkInterfaces);
    const all = interfaces.ok ? Object.values(interfaces.value).flat() : [];
    return all
      .flatMap((one) => (one && !one.internal ? [one.address] : []))
      .sort()
      .join();
  };
  let known = read();
  return () => {
    const before = known;
    known = read();
    return known !== before;
  };
}
