import { canonicalJson } from './canonicalJson.ts';

/** A place that the user can be at: a view, on the surface where it is shown. */
export interface EntrypointLink<Params = unknown> {
  readonly surface: string;
  readonly entrypointId: string;
  /** Parameters in canonical form. */
  readonly params?: Params;
}

export const MAX_LOCATION_LENGTH = 4096;

const keys = new WeakMap<EntrypointLink, string>();

/** Equal links have the same key. */
export function linkKey(link: EntrypointLink): string {
  const known = keys.get(link);
  if (known !== undefined) return known;
  const { surface, entrypointId, params } = link;
  const query = params === undefined ? '' : `?${canonicalJson(params)?.text}`;
  const key = `${surface}:${entrypointId}${query}`;
  keys.set(link, key);
  return key;
}

export const linksEqual = (one: EntrypointLink, other: EntrypointLink): boolean =>
  linkKey(one) === linkKey(other);

/** The address under which a link can be kept and found again. Null when it would be too long. */
export function locationTextOf(link: EntrypointLink): string | null {
  const key = linkKey(link);
  return key.length <= MAX_LOCATION_LENGTH ? key : null;
}
