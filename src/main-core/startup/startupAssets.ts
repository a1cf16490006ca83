import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';

/** The scripts and styles that a document loads by itself, as the build has noted them. */
export function readStartupAssets(pagesFolder: string, document: string): string[] {
  const read = attemptSync(
    () => JSON.parse(readFileSync(join(pagesFolder, '.vite/manifest.json'), 'utf8')) as unknown,
  );
  const manifest = read.ok && isUnknownRecord(read.value) ? read.value : {};
  const assets = new Set<string>();
  const add = (name: string) => {
    const entry = manifest[name];
    if (!isUnknownRecord(entry) || typeof entry.file !== 'string' || assets.has(entry.file)) return;
    assets.add(entry.file);
    for (const style of isStringArray(entry.css) ? entry.css : []) assets.add(style);
    for (const needed of isStringArray(entry.imports) ? entry.imports : []) add(needed);
  };
  add(document);
  return Array.from(assets);
}
