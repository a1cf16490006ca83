import { attemptSync } from '../attemptSync.ts';
import { DeepLinkBuildError } from './errors.ts';
import { routeKindOf } from './route.ts';
import type { DeepLinkSurface } from './surface.ts';

export type LocationUrl =
  { ok: true; url: string } | { ok: false; reason: 'no-location-route' | 'invalid-location'; detail: string };

/** Gives views an address that works outside the app, without the caller knowing the routes. */
export function deepLinkLocationAdapter(
  surface: Pick<DeepLinkSurface, 'schemes' | 'routes' | 'buildLocationUrl'>,
) {
  const [scheme = ''] = surface.schemes;
  const locationRoute =
    Object.keys(surface.routes).find((name) => routeKindOf(surface.routes[name]) === 'location') ?? null;
  return {
    kind: 'deep-links',
    scheme,
    locationRoute,
    locationUrl(location: string): LocationUrl {
      if (locationRoute === null) {
        const detail = `the ${scheme}:// surface declares no locationRoute()`;
        return { ok: false, reason: 'no-location-route', detail };
      }
      const built = attemptSync(() => surface.buildLocationUrl(location));
      if (built.ok) return { ok: true, url: built.value };
      if (!(built.error instanceof DeepLinkBuildError)) throw built.error;
      return { ok: false, reason: 'invalid-location', detail: built.error.message };
    },
  } as const;
}
