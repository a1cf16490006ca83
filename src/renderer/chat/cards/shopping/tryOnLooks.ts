import type { TryOnImage } from '../../../../contracts/host/tryOnImage.ts';
import type { SelectedOptions } from './variantImages.ts';

/** A picture of the user wearing a variant. */
export interface Look {
  id: string;
  src: string;
  /** Revision of the state that the look was added to. */
  revision: number;
}

export interface LooksState {
  /** The look that the next one starts from. */
  base: { lookKey: string; id: string; src: string } | null;
  looks: ReadonlyMap<string, readonly Look[]>;
  /** Counts the user's changes. After the first, having no base is their choice. */
  revision: number;
}

export function mergeTryOnLooks(
  state: LooksState,
  { lookKeyOf }: { lookKeyOf(options: SelectedOptions): string },
  images: readonly TryOnImage[],
): LooksState {
  const byId = new Map(images.map((image) => [image.id, image]));
  const refreshed = <Shown extends { id: string; src: string }>(look: Shown): Shown => ({
    ...look,
    src: byId.get(look.id)?.imageUrl ?? look.src,
  });
  const looks = new Map([...state.looks].map(([key, list]) => [key, list.map(refreshed)]));
  const usedIds = new Set([...looks.values()].flat().map(({ id }) => id));
  for (const { id, imageUrl, variantOptions } of byId.values()) {
    const key = lookKeyOf(variantOptions);
    if (!usedIds.has(id))
      looks.set(key, [...(looks.get(key) ?? []), { id, src: imageUrl, revision: state.revision }]);
  }
  if (state.base) return { ...state, looks, base: refreshed(state.base) };
  const first = state.revision === 0 ? images[0] : undefined;
  const base = first ? { lookKey: lookKeyOf(first.variantOptions), id: first.id, src: first.imageUrl } : null;
  return { ...state, looks, base };
}
