import { type FSWatcher, watch } from 'node:fs';
import process from 'node:process';
import { attemptSync } from '../attemptSync.ts';
import type { Handle } from '../clock.ts';

const systemZone = () => new Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Node reads the system's time zone once, and would keep it for as long as a traveller's app stays open. */
export function followTimeZone(onChanged: () => void): Handle {
  // Whoever sets the variable wants that zone, wherever the computer is.
  if (process.env.TZ) return { dispose() {} };
  let zone = systemZone();
  const look = (_: string, name: string | null) => {
    if (name !== 'localtime') return;
    // Any change of the variable lets Node look at the system's zone again.
    delete process.env.TZ;
    const before = zone;
    zone = systemZone();
    if (zone !== before) onChanged();
  };
  // The file is replaced and not written, so only watching its folder tells of a change.
  const watching = attemptSync<FSWatcher>(() => watch('/etc', { persistent: false }, look));
  if (!watching.ok) return { dispose() {} };
  const watcher = watching.value.on('error', () => watcher.close());
  return { dispose: () => watcher.close() };
}
