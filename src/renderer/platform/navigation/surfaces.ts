/** A stack takes further views on top of what it shows; a single surface replaces it. */
export type SurfaceKind = 'single' | 'stack';

export interface SurfaceDeclaration {
  readonly kinds: Readonly<Record<string, SurfaceKind>>;
  /** For each surface whose content depends on another one: the surface that it follows. */
  readonly follow: Readonly<Record<string, string>>;
  /** Surfaces whose content isn't kept when the window closes. */
  readonly unsaved: readonly string[];
  /** How many views that were left stay mounted behind the shown ones. */
  readonly keep: Readonly<Record<string, number>>;
}

export const SURFACE_NAME = /^[a-z][a-z0-9-]*$/;

/** What stands beside the surfaces in the published view, and the home view, which is on none. */
const RESERVED_NAMES = ['home', 'recent', 'pending', 'history', 'cause'];

class SurfaceDeclarationError extends Error {
  override readonly name = 'SurfaceDeclarationError';
}

export function declareSurfaces(
  kinds: SurfaceDeclaration['kinds'],
  { follow = {}, unsaved = [], keep = {} }: Partial<Omit<SurfaceDeclaration, 'kinds'>> = {},
): SurfaceDeclaration {
  for (const name of Object.keys(kinds))
    if (!SURFACE_NAME.test(name) || RESERVED_NAMES.includes(name))
      throw new SurfaceDeclarationError(`"${name}" can't be the name of a surface`);
  for (const name of [...Object.entries(follow).flat(), ...unsaved, ...Object.keys(keep)])
    if (!Object.hasOwn(kinds, name)) throw new SurfaceDeclarationError(`surface "${name}" is not declared`);
  for (const [follower, followed] of Object.entries(follow))
    if (Object.hasOwn(follow, followed))
      throw new SurfaceDeclarationError(`surface "${follower}" follows "${followed}", which follows another`);
  return Object.freeze({ kinds, follow, unsaved, keep });
}

export const defaultSurfaces: SurfaceDeclaration = declareSurfaces({ workspace: 'stack', overlay: 'stack' });
