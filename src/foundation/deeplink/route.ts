import { isUnknownRecord } from '../validate/records.ts';
import type { RpcFields, RpcValidator } from '../validate/rpcValidator.ts';
import { DeepLinkDeclarationError } from './errors.ts';
import { routeString } from './routeParam.ts';
import { VIEW_ADDRESS } from './viewAddress.ts';

export interface DeepLinkRoute<Params extends RpcFields = RpcFields> {
  readonly path: string;
  readonly version: number;
  readonly params: Params;
}

/** A surface takes only routes that went through the checks below. */
const kindOfRoute = new WeakMap<DeepLinkRoute, 'ordinary' | 'location'>();

export const routeKindOf = (route: unknown) =>
  isUnknownRecord(route) ? kindOfRoute.get(route as unknown as DeepLinkRoute) : undefined;

/** A link carries these beside its parameters. */
const RESERVED_NAMES = ['version', 'route', 'source'];

export const deepLinkRoute = <const Params extends RpcFields = Record<never, never>>(
  path: string,
  params: Params = {} as Params,
): DeepLinkRoute<Params> => declareRoute(path, params, 'ordinary');

/** The route that opens any view by its address. */
export const locationRoute = (path: string): DeepLinkRoute<{ location: RpcValidator<string> }> =>
  declareRoute(path, { location: routeString(VIEW_ADDRESS) }, 'location');

function declareRoute<Params extends RpcFields>(
  path: string,
  params: Params,
  kind: 'ordinary' | 'location',
): DeepLinkRoute<Params> {
  const fail = (what: string) => new DeepLinkDeclarationError(`route path "${path}" ${what}`);
  const version = /^\/v(0|[1-9]\d*)(?:\/[a-z0-9-]+)+$/.exec(path)?.[1];
  if (version === undefined) throw fail('must be /v<version>/<segment> with lowercase kebab segments');
  for (const [name, validator] of Object.entries(params)) {
    if (!/^[a-z][a-zA-Z0-9]*$/.test(name) || RESERVED_NAMES.includes(name))
      throw fail(`has an invalid param name "${name}"`);
    if (!isValidator(validator)) throw fail(`param "${name}" is not a validator`);
  }
  const route = Object.freeze({ path, version: Number(version), params: Object.freeze({ ...params }) });
  kindOfRoute.set(route, kind);
  return route;
}

const isValidator = (value: unknown): boolean =>
  isUnknownRecord(value) && typeof value.check === 'function' && typeof value.expects === 'string';
