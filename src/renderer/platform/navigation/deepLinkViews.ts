import type { DeepLink, DeepLinkRoutes, DeepLinkSurface } from '../../../foundation/deeplink/surface.ts';
import { isKeyOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { CheckedRecord } from '../../../foundation/validate/rpcValidator.ts';
import type { EntrypointCatalog } from './entrypointCatalog.ts';
import type { EntrypointLink } from './entrypointLink.ts';
import { type LocationRejection, parseLocationText } from './locationText.ts';

/** What each route of the app's own links opens: a link, or the location text of one. Null opens nothing. */
export type DeepLinkViews<Routes extends DeepLinkRoutes> = {
  readonly [Name in keyof Routes & string]:
    | ((params: CheckedRecord<Routes[Name]['params']>, sequence: number) => EntrypointLink | string)
    | null;
};

export interface DeepLinkViewBinding {
  onRefused(reason: 'invalid-payload' | 'unbound-route'): void;
  onLocationRejected(route: string, rejection: LocationRejection): void;
  /** Needed when views are given by their location texts. */
  readonly catalog?: Pick<EntrypointCatalog, 'surfaces' | 'entrypointsById'>;
}

/** The handler of links that the host has let in. */
export function bindDeepLinkViews<const Routes extends DeepLinkRoutes>(
  kit: Pick<DeepLinkSurface<Routes>, 'isDeepLink' | 'routes'>,
  views: Partial<DeepLinkViews<Routes>>,
  navigation: { open(link: EntrypointLink): unknown },
  binding: DeepLinkViewBinding,
): (payload: unknown) => void {
  let sequence = 0;
  return (payload) => {
    if (!kit.isDeepLink(payload)) return binding.onRefused('invalid-payload');
    const { route } = payload as DeepLink;
    if (!isKeyOf(views, route) || !isKeyOf(kit.routes, route)) return binding.onRefused('unbound-route');
    sequence++;
    const viewOf = views[route] as ((params: object, sequence: number) => EntrypointLink | string) | null;
    if (!viewOf) return;
    const view = viewOf(paramsOf(payload, Object.keys(kit.routes[route]!.params)), sequence);
    if (typeof view !== 'string') return void navigation.open(view);
    if (!binding.catalog)
      throw new TypeError('bindDeepLinkViews opens a location text only when bound with a catalog');
    const parsed = parseLocationText(binding.catalog, view);
    if (parsed.ok) navigation.open(parsed.link);
    else binding.onLocationRejected(route, parsed);
  };
}

const paramsOf = (link: unknown, names: readonly string[]): object =>
  isUnknownRecord(link)
    ? Object.fromEntries(names.filter((name) => Object.hasOwn(link, name)).map((name) => [name, link[name]]))
    : {};
