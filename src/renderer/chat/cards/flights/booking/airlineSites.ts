import type { FlightOffer } from '../../../../../card-formats/flights/offer.ts';
import type { OrderFlight } from '../../../../../card-formats/orders/orderLines.ts';
import { faviconAddressOf } from '../../../../../contracts/host/siteImageAddresses.ts';
import { outsideAddresses } from '../../../../../foundation/model/addresses/outsideAddresses.ts';
import { svgAddressOf } from '../../images/svgAddress.ts';

const SITES = new Map<string, string>(Object.entries(outsideAddresses.airlines));

const plate = (code: string, fill: string): [string, string] => [
  code,
  svgAddressOf(
    28,
    28,
    `<rect width="28" height="28" fill="${fill}"/><text x="14" y="18" fill="#fff" font-family="sans-serif" font-size="11" font-weight="700" text-anchor="middle">${code}</text>`,
  ),
];

/** Plain plates with letters, since the airlines' own artwork needs their licence. */
const LOGOS = new Map([
  plate('AS', '#1b5670'),
  plate('DL', '#9b2335'),
  plate('UA', '#24479e'),
  plate('WN', '#4553b8'),
]);

export interface SiteLink {
  url: string;
  site: string;
}

const airlineSiteOf = (code: string) => SITES.get(code.toUpperCase());

export const siteNameOf = (url: string): string => new URL(url).hostname.replace(/^www\./, '');

function siteLinkOf(code: string | undefined): SiteLink | undefined {
  const url = code && airlineSiteOf(code);
  return url ? { url, site: siteNameOf(url) } : undefined;
}

export const flightAirlineLinkOf = ({ journeys }: FlightOffer): SiteLink | undefined =>
  siteLinkOf(journeys[0]?.segments[0]?.marketing.iata);

export const orderFlightSiteLinkOf = (flights: readonly OrderFlight[]): SiteLink | undefined =>
  siteLinkOf(/^([A-Z\d]{2}) ?\d{1,4}[A-Z]?$/.exec(flights[0]?.flightNumber ?? '')?.[1]);

export function airlineLogoOf(code: string): string | undefined {
  const site = airlineSiteOf(code);
  return LOGOS.get(code.toUpperCase()) ?? (site && faviconAddressOf(site)) ?? undefined;
}

/** A receipt's flight has only its number. */
export function airlineOfFlightNumber(flightNumber: string): { code: string; logoUrl?: string } | undefined {
  const code = /^([a-z\d]{2})\s*\d/i.exec(flightNumber.trim())?.[1]?.toUpperCase();
  return code === undefined ? undefined : { code, logoUrl: LOGOS.get(code) };
}
