import { existsSync, readFileSync } from 'node:fs';
import { isBuiltin } from 'node:module';
import { dirname, join } from 'node:path';
import { nodePackages } from './layers.ts';

export const isNodeModule = (source: string): boolean =>
  isBuiltin(source) || nodePackages.some((name) => source === name || source.startsWith(`${name}/`));

/** Imports of types alone leave nothing in a bundle, so they don't count. */
const VALUE_IMPORT = /(?:^(?:import|export) (?!type )(?:[^;'"]*? from )?|\bimport\()'([^']+)'/gm;

const knownImports = new Map<string, string[]>();

function importsOf(file: string): string[] {
  const known = knownImports.get(file);
  if (known) return known;
  const text = /\.tsx?$/.test(file) && existsSync(file) ? readFileSync(file, 'utf8') : '';
  const sources = [...text.matchAll(VALUE_IMPORT)].map(([, source = '']) => source);
  knownImports.set(file, sources);
  return sources;
}

/** What these files load, themselves or through others, at once or later. */
export function* importsFrom(entries: readonly string[]): Iterable<{ file: string; source: string }> {
  // The loop also visits what is added to the set on the way.
  const reached = new Set(entries);
  for (const file of reached)
    for (const source of importsOf(file)) {
      yield { file, source };
      if (source.startsWith('.')) reached.add(join(dirname(file), source));
    }
}

/** The first module of Node that a file loads, itself or through others, and the file that imports it. */
export function findNodeImport(entry: string): { file: string; source: string } | null {
  for (const found of importsFrom([entry])) if (isNodeModule(found.source)) return found;
  return null;
}
