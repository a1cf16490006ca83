import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';

/**
 * The scripts and styles that a document loads by itself, as the build has noted them, and those that its first script
 * asks for once it has painted: the window stays bare until they come.
 */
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
  const entry = manifest[document];
  if (isUnknownRecord(entry) && isStringArray(entry.dynamicImports)) entry.dynamicImports.forEach(add);
  return Array.from(assets);
}
