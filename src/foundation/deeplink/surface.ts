import { isKeyOf, isUnknownRecord } from '../validate/records.ts';
import type { CheckedRecord } from '../validate/rpcValidator.ts';
import { DeepLinkBuildError, DeepLinkDeclarationError } from './errors.ts';
import { type ParseReason, readQuery, readUrl } from './readUrl.ts';
import { type DeepLinkRoute, routeKindOf } from './route.ts';
import { classifyRouteParam, isPositiveInteger } from './routeParam.ts';

export type DeepLinkRoutes = Readonly<Record<string, DeepLinkRoute>>;

/** A parsed link, as it travels between processes: its route, the route's version, and the parameters. */
export type DeepLink<Routes extends DeepLinkRoutes = DeepLinkRoutes> = {
  [Name in keyof Routes & string]: {
    readonly version: number;
    readonly route: Name;
  } & Readonly<CheckedRecord<Routes[Name]['params']>>;
}[keyof Routes & string];

export interface ParsedDeepLink<Routes extends DeepLinkRoutes = DeepLinkRoutes> {
  readonly link: DeepLink<Routes>;
  /** Two addresses of the same link have the same canonical one. */
  readonly canonicalUrl: string;
}

export type ParseResult<Routes extends DeepLinkRoutes = DeepLinkRoutes> =
  { ok: true; parsed: ParsedDeepLink<Routes> } | { ok: false; reason: ParseReason };

export interface DeepLinkSurfaceOptions<Routes extends DeepLinkRoutes> {
  authority: string;
  /** Links are built with the first one. */
  schemes: readonly string[];
  maxUrlLength: number;
  routes: Routes;
}

export interface DeepLinkSurface<Routes extends DeepLinkRoutes = DeepLinkRoutes>
  extends Readonly<DeepLinkSurfaceOptions<Routes>> {
  parse(url: unknown): ParseResult<Routes>;
  buildUrl<Name extends keyof Routes & string>(
    route: Name,
    params?: CheckedRecord<Routes[Name]['params']>,
  ): string;
  buildLocationUrl(location: string): string;
  isDeepLink(value: unknown): value is DeepLink<Routes>;
}

const WEB_SCHEMES = ['file', 'ftp', 'http', 'https', 'ws', 'wss'];

export function declareDeepLinkSurface<const Routes extends DeepLinkRoutes>(
  options: DeepLinkSurfaceOptions<Routes>,
): DeepLinkSurface<Routes> {
  const fault = faultOf(options);
  if (fault) throw new DeepLinkDeclarationError(fault);
  const { authority, maxUrlLength } = options;
  const schemes = Object.freeze([...options.schemes]);
  const routes = Object.freeze({ ...options.routes });
  const routeNames = Object.keys(routes);
  const nameOfPath = new Map(Object.entries(routes).map(([name, { path }]) => [path, name]));
  const locationRouteName = routeNames.find((name) => routeKindOf(routes[name]) === 'location');

  const canonicalUrl = ({ path, params }: DeepLinkRoute, values: ReadonlyMap<string, string>): string => {
    const query = Object.keys(params).flatMap((name) => {
      const value = values.get(name);
      return value === undefined ? [] : [`${name}=${encodeURIComponent(value)}`];
    });
    return `${schemes[0]}://${authority}${path}${query.length ? `?${query.join('&')}` : ''}`;
  };

  const buildUrl = (name: string, given: Readonly<Record<string, unknown>> = {}): string => {
    const fail = (what: string) => new DeepLinkBuildError(`route "${name}" ${what}`);
    const route = isKeyOf(routes, name) ? routes[name] : undefined;
    if (!route) throw fail('is not declared');
    const values = new Map(Object.entries(given).filter(([, value]) => value !== undefined));
    for (const param of values.keys())
      if (!Object.hasOwn(route.params, param)) throw fail(`has no param "${param}"`);
    for (const [param, validator] of Object.entries(route.params)) {
      if (!values.has(param)) {
        if (validator.optional) continue;
        throw fail(`requires param "${param}"`);
      }
      if (classifyRouteParam(validator, values.get(param)) !== 'ok')
        throw fail(`param "${param}" must be ${validator.expects}`);
    }
    const url = canonicalUrl(route, values as Map<string, string>);
    if (url.length > maxUrlLength) throw fail(`builds a URL longer than ${maxUrlLength} characters`);
    return url;
  };

  const parse = (text: unknown): ParseResult<Routes> => {
    const refuse = (reason: ParseReason) => ({ ok: false, reason }) as const;
    const url = readUrl({ authority, schemes, maxUrlLength }, text);
    if (typeof url === 'string') return refuse(url);
    const name = nameOfPath.get(url.pathname);
    const route = name === undefined ? undefined : routes[name];
    if (!route) return refuse('path');
    const values = readQuery(url.searchParams, route.params);
    if (typeof values === 'string') return refuse(values);

    const canonical = canonicalUrl(route, values);
    if (canonical.length > maxUrlLength) return refuse('over-length');
    const present = Object.keys(route.params).filter((param) => values.has(param));
    const params = Object.fromEntries(present.map((param) => [param, values.get(param)]));
    const link = Object.freeze({ version: route.version, route: name, ...params }) as DeepLink<Routes>;
    return { ok: true, parsed: Object.freeze({ link, canonicalUrl: canonical }) };
  };

  return Object.freeze({
    authority,
    schemes,
    maxUrlLength,
    routes,
    parse,
    buildUrl,
    buildLocationUrl(location: string) {
      if (locationRouteName === undefined)
        throw new DeepLinkBuildError('the surface declares no locationRoute()');
      return buildUrl(locationRouteName, { location });
    },
    isDeepLink: (value: unknown): value is DeepLink<Routes> => isLinkOf(routes, value),
  });
}

function isLinkOf(routes: DeepLinkRoutes, value: unknown): boolean {
  if (!isUnknownRecord(value)) return false;
  const own = new Map(Object.entries(value));
  const name = own.get('route');
  const route = isKeyOf(routes, name) ? routes[name] : undefined;
  if (!route || own.get('version') !== route.version) return false;
  const isKnown = (key: string) => key === 'route' || key === 'version' || Object.hasOwn(route.params, key);
  return (
    [...own.keys()].every(isKnown) &&
    Object.entries(route.params).every(([param, validator]) =>
      own.get(param) === undefined
        ? validator.optional === true
        : classifyRouteParam(validator, own.get(param)) === 'ok',
    )
  );
}

function faultOf({ authority, schemes, maxUrlLength, routes }: DeepLinkSurfaceOptions<DeepLinkRoutes>) {
  if (!/^[a-z][a-z0-9-]*$/.test(authority)) return `authority "${authority}" must be a lowercase token`;
  if (schemes.length === 0) return 'schemes must name at least one scheme';
  if (new Set(schemes).size < schemes.length) return 'schemes must be distinct';
  for (const scheme of schemes) {
    if (!/^[a-z][a-z0-9+.-]*$/.test(scheme)) return `scheme "${scheme}" must be a lowercase URI scheme token`;
    if (WEB_SCHEMES.includes(scheme)) return `scheme "${scheme}" is a reserved web scheme`;
  }
  if (!isPositiveInteger(maxUrlLength)) return 'maxUrlLength must be a positive integer';
  const paths = new Set<string>();
  for (const [name, route] of Object.entries(routes)) {
    if (!/^[a-z][a-z0-9-]*$/.test(name)) return `route name "${name}" must be a lowercase kebab token`;
    if (!routeKindOf(route)) return `route "${name}" must come from deepLinkRoute(...)`;
    if (paths.has(route.path)) return `route path "${route.path}" is declared twice`;
    paths.add(route.path);
  }
  return null;
}
