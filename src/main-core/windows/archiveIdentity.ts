import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

/** Names the build whose files lie on disk now. Files that are being replaced count as changed. */
export function readArchiveIdentity({ host, pages }: { host: string; pages: string }): string {
  const buildId = attemptSync(() => readFileSync(join(host, 'build-id'), 'utf8'));
  const manifest = attemptSync(() => statSync(join(pages, '.vite/manifest.json')));
  return [buildId.ok && buildId.value, manifest.ok && manifest.value.mtimeMs].join();
}
