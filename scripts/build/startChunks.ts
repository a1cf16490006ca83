import type { Rolldown } from 'vite';

/**
 * Puts all that a step of the start imports into one file. Left to itself, the bundler cuts a file for each set of
 * views that share a module, and the start would fetch a hundred small ones.
 *
 * @param steps The modules that each step begins with, by the name of its file, in the order in which they load.
 */
export function startChunks(steps: Record<string, readonly string[]>): Rolldown.CodeSplittingGroup[] {
  return Object.entries(steps).map(([name, firstModules]) => {
    let members: Set<string> | undefined;
    return {
      debugName: name,
      name(id, context) {
        members ??= importsOf(firstModules, context);
        return members.has(id) ? name : null;
      },
    };
  });
}

/** Without the modules themselves, which stay entries. */
function importsOf(ids: readonly string[], context: Rolldown.ChunkingContext, found = new Set<string>()) {
  for (const imported of ids.flatMap((id) => context.getModuleInfo(id)?.importedIds ?? [])) {
    if (found.has(imported)) continue;
    found.add(imported);
    importsOf([imported], context, found);
  }
  return found;
}
