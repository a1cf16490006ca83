// Shops spell one offer's address in many ways. These rules keep it to one line of the cart.
import type { CartItem, CartLine } from '../../../contracts/host/cartItem.ts';

export interface OfferPage {
  page: string;
  params: ReadonlyMap<string, string>;
}

const HASH_ROUTE = /^#!?(\/[^?]*)(?:\?(.*))?$/;
/** They say where a visitor came from, and nothing about the offer. */
const IGNORED_PARAMETER = /^#?(?:utm_\w+|\w*clid|srsltid|ref|ref_|tag|affiliate|aff_id)$/i;

const withoutTrailingSlashes = (path: string) => path.replace(/(?<!\/)\/+$/, '');

function offerPageOf({ offerUrl }: Pick<CartItem, 'offerUrl'>): OfferPage {
  const url = URL.parse(offerUrl);
  if (!url) return { page: offerUrl, params: new Map() };
  const [, routePath, routeQuery] =
    HASH_ROUTE.exec(url.hash.replace(/%2f/gi, '/').replace(/%3f/gi, '?')) ?? [];
  const route = routePath === undefined ? '' : `#${withoutTrailingSlashes(routePath)}`;
  const routeParams = [...new URLSearchParams(routeQuery)].map(
    ([name, value]) => [`#${name}`, value] as const,
  );
  return {
    page: url.host.replace(/^(?:www|m)\./, '') + withoutTrailingSlashes(url.pathname) + route,
    params: new Map([...url.searchParams, ...routeParams].filter(([name]) => !IGNORED_PARAMETER.test(name))),
  };
}

type Choices = ReadonlyMap<string, string>;

const optionsOf = ({ options }: CartItem): Choices =>
  new Map(options.map(({ name, value }) => [name.toLowerCase(), value.toLowerCase()]));

/** A choice that the line lacks would be lost in it. */
const holdsAll = (line: Choices, chosen: Choices) =>
  [...chosen].every(([name, value]) => line.get(name) === value);
const areEqual = (a: Choices, b: Choices) =>
  a.size === b.size && [...a].every(([name, value]) => b.get(name) === value);

export const cartItemKeyOf = ({ offerUrl, options }: CartItem): string =>
  JSON.stringify([offerUrl, options.map(({ name, value }) => JSON.stringify([name, value])).sort()]);

function isSameOffer(a: CartItem, b: CartItem): boolean {
  const [first, second] = [offerPageOf(a), offerPageOf(b)];
  return first.page === second.page && areEqual(first.params, second.params);
}

/** The line that holds the item, or -1. In doubt it is a line of its own: a wrong match would buy the wrong thing. */
export function cartLineIndexOf(lines: readonly CartLine[], item: CartItem): number {
  const key = cartItemKeyOf(item);
  const identical = lines.findIndex((line) => cartItemKeyOf(line.item) === key);
  if (identical >= 0) return identical;
  const options = optionsOf(item);
  const candidates = lines.filter((line) => isSameOffer(line.item, item));
  const alike = candidates.filter((line) => areEqual(optionsOf(line.item), options));
  if (alike.length === 1) return lines.indexOf(alike[0]!);
  const [only] = candidates;
  return only && candidates.length === 1 && holdsAll(optionsOf(only.item), options)
    ? lines.indexOf(only)
    : -1;
}
