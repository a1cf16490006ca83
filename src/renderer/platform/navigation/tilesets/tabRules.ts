import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import type { Entrypoint } from '../catalog/entrypoint.ts';
import type { TilesetRoute } from '../catalog/tilesetOption.ts';
import type { EntrypointCatalog } from '../entrypointCatalog.ts';
import { type EntrypointLink, linkKey, locationTextOf } from '../entrypointLink.ts';

export interface TilesetRouteEntrypoint extends Entrypoint {
  readonly tilesetRoute: TilesetRoute;
}

/** Which views can be tabs, and where. */
export interface TabRules {
  /** The route whose tilesets take the link as a tab: the one beside it, or beside its nearest ancestor. */
  routeOf(link: EntrypointLink): TilesetRouteEntrypoint | null;
  canBeTab(link: EntrypointLink): boolean;
  /** Null for links that show no tileset. */
  tilesetIdOf(link: EntrypointLink): string | null;
  routeAt(link: EntrypointLink | undefined): TilesetRouteEntrypoint | null;
  /** A link for one more tileset of the route. Null when it can't have one more. */
  newRouteLink(
    route: TilesetRouteEntrypoint,
    isTaken: (id: string) => boolean,
    source?: EntrypointLink,
  ): EntrypointLink | null;
}

export interface TabRulesDeps {
  readonly catalog: EntrypointCatalog;
  isAvailable(link: EntrypointLink): boolean;
}

const isTilesetRoute = (entrypoint: Entrypoint | undefined): entrypoint is TilesetRouteEntrypoint =>
  entrypoint?.tilesetRoute !== undefined;

export function createTabRules({ catalog, isAvailable }: TabRulesDeps): TabRules {
  const { entrypoints, entrypointsById } = catalog;
  const routes = entrypoints.filter(isTilesetRoute);
  const parentOf = ({ path }: Entrypoint) => path.at(-2) ?? null;

  const routeFor = (entrypoint: Entrypoint): TilesetRouteEntrypoint | null => {
    const parent = parentOf(entrypoint);
    const beside = routes.find(
      (route) => route.surface === entrypoint.surface && parentOf(route) === parent && route !== entrypoint,
    );
    if (beside) return beside;
    const above = parent === null ? undefined : entrypointsById[parent];
    return above && above.tileset !== 'route' ? routeFor(above) : null;
  };

  /** Views that don't declare a `tileset` do as their ancestors do. */
  const isTabByDeclaration = ({ path }: Entrypoint) =>
    path.map((id) => entrypointsById[id]?.tileset).findLast((tileset) => tileset !== undefined) === true;

  const rules: TabRules = {
    routeOf(link) {
      const entrypoint = entrypointsById[link.entrypointId];
      return entrypoint ? routeFor(entrypoint) : null;
    },
    canBeTab(link) {
      const entrypoint = entrypointsById[link.entrypointId];
      return (
        entrypoint !== undefined &&
        isTabByDeclaration(entrypoint) &&
        routeFor(entrypoint) !== null &&
        locationTextOf(link) !== null &&
        isAvailable(link)
      );
    },
    routeAt(link) {
      const entrypoint = link && entrypointsById[link.entrypointId];
      return isTilesetRoute(entrypoint) ? entrypoint : null;
    },
    tilesetIdOf: (link) => (rules.routeAt(link) ? locationTextOf(link) : null),
    newRouteLink(route, isTaken, source) {
      if (!route.params) {
        const only = route.handle.link();
        return isTaken(linkKey(only)) ? null : only;
      }
      const given = source && isUnknownRecord(source.params) ? source.params : {};
      const inherited = route.tilesetRoute.inherit.flatMap((name) =>
        Object.hasOwn(given, name) ? [[name, given[name]]] : [],
      );
      for (let tileset = 1; ; tileset++) {
        const made = attemptSync(() => route.handle.link({ ...Object.fromEntries(inherited), tileset }));
        if (!made.ok || !isAvailable(made.value)) return null;
        if (!isTaken(linkKey(made.value))) return made.value;
      }
    },
  };
  return rules;
}
