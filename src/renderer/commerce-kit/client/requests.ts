export interface Market {
  product?: string;
  country?: string;
  platform?: string;
}

export interface BrowseRequest {
  product: string;
  country: string;
  platform: string;
  skuIds?: readonly string[];
}

/** Offers that stand together under a name, or all of a product line. */
export type Paywall = { name: string } | { productLine: string };

export interface CheckoutSessionRequest {
  paywall: Paywall;
  country: string;
  platforms: readonly string[];
  teamId?: string;
  promoCode?: string;
  appHandoff?: { app: string; platform: string };
}

export interface RequestDefaults {
  market?: Market;
  browseDefaults?: Partial<BrowseRequest>;
  sessionDefaults?: Partial<CheckoutSessionRequest>;
}

export function browseRequestOf(
  { market = {}, browseDefaults }: RequestDefaults,
  given: Partial<BrowseRequest>,
): BrowseRequest {
  const { product, country, platform, skuIds } = { ...market, ...browseDefaults, ...given };
  if (!product || !country || !platform)
    throw new Error(
      `browse request is missing ${missingOf({ product, country, platform })} — supply market or browseDefaults on the client or pass the fields per call`,
    );
  return { product, country, platform, ...(skuIds && { skuIds }) };
}

export function checkoutSessionRequestOf(
  { market = {}, sessionDefaults }: RequestDefaults,
  given: Partial<CheckoutSessionRequest>,
): CheckoutSessionRequest {
  const { paywall, country, platforms, teamId, promoCode, appHandoff } = {
    country: market.country,
    ...(market.product && { paywall: { productLine: market.product } }),
    ...(market.platform && { platforms: [market.platform] }),
    ...sessionDefaults,
    ...given,
  };
  if (!paywall || !country || !platforms)
    throw new Error(
      `checkout-session request is missing ${missingOf({ paywall, country, platforms })} — supply market or sessionDefaults on the client or pass the fields per call`,
    );
  if (platforms.length === 0) throw new Error('checkout-session platforms must be non-empty');
  return {
    paywall,
    country,
    platforms,
    ...(teamId && { teamId }),
    ...(promoCode && { promoCode }),
    ...(appHandoff && { appHandoff }),
  };
}

const missingOf = (fields: Readonly<Record<string, unknown>>) =>
  Object.keys(fields)
    .filter((name) => !fields[name])
    .join(', ');

const joined = (texts: readonly string[]) => texts.toSorted().join(',');

export const browseKey = ({ product, country, platform, skuIds = [] }: BrowseRequest) => [
  'browse',
  product,
  country,
  platform,
  joined(skuIds),
];

export const checkoutSessionKey = (request: CheckoutSessionRequest) => {
  const { paywall, country, platforms, teamId = '', promoCode = '', appHandoff } = request;
  return [
    'checkout-session',
    'name' in paywall ? `name:${paywall.name}` : `product:${paywall.productLine}`,
    country,
    joined(platforms),
    teamId,
    promoCode,
    appHandoff ? `${appHandoff.app}:${appHandoff.platform}` : '',
  ];
};
