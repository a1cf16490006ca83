import { expect, test } from 'vitest';
import { rpcOptional } from '../validate/rpcValidator.ts';
import { DeepLinkBuildError } from './errors.ts';
import { deepLinkLocationAdapter } from './locationAdapter.ts';
import { deepLinkRoute, locationRoute } from './route.ts';
import { routeString } from './routeParam.ts';
import { declareDeepLinkSurface } from './surface.ts';

const surface = declareDeepLinkSurface({
  authority: 'app',
  schemes: ['lark', 'wren'],
  maxUrlLength: 100,
  routes: {
    open: deepLinkRoute('/v1/open'),
    note: deepLinkRoute('/v2/note', {
      id: routeString(/\d+|new/),
      text: rpcOptional(routeString({ lineBreaks: true })),
    }),
    view: locationRoute('/v1/view'),
  },
});

test('a link has one canonical address, and its parameters stand in the declared order', () => {
  const first = surface.parse('WREN://app/v2/note?text=a+b%0Ac&id=7');
  const second = surface.parse(surface.buildUrl('note', { text: 'a b\nc', id: '7' }));

  expect(first).toEqual({
    ok: true,
    parsed: {
      link: { version: 2, route: 'note', id: '7', text: 'a b\nc' },
      canonicalUrl: 'lark://app/v2/note?id=7&text=a%20b%0Ac',
    },
  });
  expect(second).toEqual(first);
  expect(first.ok && Object.keys(first.parsed.link)).toEqual(['version', 'route', 'id', 'text']);
});

test.each([
  [7, 'not-a-string'],
  ['', 'empty'],
  [`lark://app/v2/note?id=${'1'.repeat(90)}`, 'over-length'],
  ['lark://app/v1/ open', 'non-printable'],
  ['lark://app/v1/open#x', 'fragment'],
  ['lark:\\\\app/v1/open', 'backslash'],
  ['lark://app/v2/note?id=%7', 'percent-encoding'],
  ['lark://app/v1/op%65n', 'path-encoding'],
  ['lark://app/v2/../v1/open', 'dot-segment'],
  ['larks://app/v1/open', 'scheme'],
  ['lark://[/v1/open', 'unparseable'],
  ['lark://me@app/v1/open', 'userinfo'],
  ['lark://app:80/v1/open', 'port'],
  ['lark://APP/v1/open', 'authority'],
  ['lark://app/v1/open/', 'path'],
  ['lark://app/v1/open?id=7', 'query-key'],
  ['lark://app/v2/note?id=7&id=8', 'query-duplicate'],
  ['lark://app/v2/note?id=', 'query-value'],
  ['lark://app/v2/note?id=7%0A', 'query-value'],
  ['lark://app/v2/note?id=7x', 'param-invalid'],
  ['lark://app/v2/note?id=renewed', 'param-invalid'],
  ['lark://app/v2/note?text=a', 'query-missing'],
  [`lark://app/v2/note?id=7&text=${'a+'.repeat(30)}`, 'over-length'],
])('%j is refused as %s', (url, reason) => {
  expect(surface.parse(url)).toEqual({ ok: false, reason });
});

test.each([
  ['an unknown route', 'other', {}, 'route "other" is not declared'],
  ['an unknown parameter', 'open', { id: '7' }, 'route "open" has no param "id"'],
  ['a missing parameter', 'note', { id: undefined }, 'route "note" requires param "id"'],
  ['a value that does not fit', 'note', { id: 'x' }, 'param "id" must be string matching /\\d+|new/'],
  ['half a character', 'note', { id: '7', text: '\uD800' }, 'route "note" param "text" must be string'],
  ['a long value', 'note', { id: '7'.repeat(90) }, 'route "note" builds a URL longer than 100 characters'],
])('no address is built for %s', (_case, route, params, message) => {
  const build = () => surface.buildUrl(route as 'note', params as never);
  expect(build).toThrow(DeepLinkBuildError);
  expect(build).toThrow(message);
});

test.each([
  [{ version: 2, route: 'note', id: '7' }, true],
  [{ version: 2, route: 'note', id: '7', text: undefined }, true],
  [{ version: 1, route: 'note', id: '7' }, false],
  [{ version: 2, route: 'note', id: 'x' }, false],
  [{ version: 2, route: 'note' }, false],
  [{ version: 1, route: 'open', id: '7' }, false],
  [{ version: 1, route: 'toString' }, false],
  [null, false],
])('from another process, %j counts as a link: %s', (value, isLink) => {
  expect(surface.isDeepLink(value)).toBe(isLink);
});

test('a view gets an address by its location, when the surface has a route for it', () => {
  const { open } = surface.routes;
  const without = declareDeepLinkSurface({ ...surface, routes: { open } });

  expect(surface.buildLocationUrl('workspace:library/pages')).toBe(
    'lark://app/v1/view?location=workspace%3Alibrary%2Fpages',
  );
  expect(() => without.buildLocationUrl('workspace:library')).toThrow('declares no locationRoute()');

  const adapter = deepLinkLocationAdapter(surface);
  expect(adapter).toMatchObject({ kind: 'deep-links', scheme: 'lark', locationRoute: 'view' });
  expect(adapter.locationUrl('workspace:library')).toEqual({
    ok: true,
    url: 'lark://app/v1/view?location=workspace%3Alibrary',
  });
  expect(adapter.locationUrl('nowhere')).toMatchObject({ ok: false, reason: 'invalid-location' });
  expect(deepLinkLocationAdapter(without).locationUrl('workspace:library')).toEqual({
    ok: false,
    reason: 'no-location-route',
    detail: 'the lark:// surface declares no locationRoute()',
  });
});

const note = deepLinkRoute('/v1/note');
test.each([
  [{ authority: 'App' }, 'authority "App" must be a lowercase token'],
  [{ schemes: [] }, 'schemes must name at least one scheme'],
  [{ schemes: ['lark', 'lark'] }, 'schemes must be distinct'],
  [{ schemes: ['https'] }, 'scheme "https" is a reserved web scheme'],
  [{ maxUrlLength: 0 }, 'maxUrlLength must be a positive integer'],
  [{ routes: { note: { ...note } } }, 'route "note" must come from deepLinkRoute(...)'],
  [{ routes: { one: note, two: note } }, 'route path "/v1/note" is declared twice'],
])('a surface with %j is not declared', (change: object, message) => {
  expect(() => declareDeepLinkSurface({ ...surface, ...change })).toThrow(message);
});

test.each([
  [() => deepLinkRoute('/note'), 'must be /v<version>/<segment> with lowercase kebab segments'],
  [() => deepLinkRoute('/v1/note', { source: routeString() }), 'has an invalid param name "source"'],
  [() => routeString({ pattern: /a/, oneOf: ['a'] }), 'takes a pattern or a oneOf list, not both'],
  [() => routeString({ oneOf: ['a', 'a'] }), 'oneOf values must be distinct'],
  [() => routeString({ maxDecodedLength: 1.5 }), 'maxDecodedLength must be a positive integer'],
])('%s is refused', (declare, message) => {
  expect(declare).toThrow(message);
});
