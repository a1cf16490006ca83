import type { EntrypointCatalog } from '../entrypointCatalog.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import type { Stack } from '../state/navigationState.ts';

export interface Layer {
  readonly key: string;
  readonly link: EntrypointLink;
  readonly isShown: boolean;
  readonly isTop: boolean;
}

/**
 * What a surface draws, the lowest first; views that were left lie hidden below. Going from one view to another inside
 * the same layout keeps the layer, and so the layout.
 */
export function layersOf(
  { entrypointsById }: Pick<EntrypointCatalog, 'entrypointsById'>,
  stack: Stack,
  recent: Stack,
): readonly Layer[] {
  const keyOf = (link: EntrypointLink) => {
    const path = entrypointsById[link.entrypointId]?.path ?? [];
    return path.find((id) => entrypointsById[id]?.layout) ?? linkKey(link);
  };
  const taken = new Map<string, number>();
  const shown = stack.map((link, at) => {
    const key = keyOf(link);
    const count = taken.get(key) ?? 0;
    taken.set(key, count + 1);
    const isTop = at === stack.length - 1;
    return { key: count === 0 ? key : `${key} ${count}`, link, isShown: true, isTop };
  });
  const hidden = recent.flatMap((link) => {
    const key = keyOf(link);
    if (taken.has(key)) return [];
    taken.set(key, 1);
    return [{ key, link, isShown: false, isTop: false }];
  });
  return [...hidden.toReversed(), ...shown];
}
