import { connect } from 'node:net';
import { bareHostOf, portOf } from '../../foundation/network/hosts.ts';
import { boundedGet, type Get } from './boundedGet.ts';

/** Reserved: no real site has such a name. */
const MADE_UP_SITE = /\.example\.test$/;

/**
 * In development, the local cloud answers for the made-up sites, below `sitesUrl`. An address chooses only the path
 * there. Every other host goes by `get`, and a redirect meets all the rules as ever.
 */
export const withDevelopmentSites =
  (get: Get, sitesUrl: URL): Get =>
  (url, options) =>
    MADE_UP_SITE.test(url.hostname)
      ? boundedGet(
          {
            connect: () => connect({ host: bareHostOf(sitesUrl), port: portOf(sitesUrl) }),
            host: sitesUrl.host,
            path: `${sitesUrl.pathname}/${url.hostname}${url.pathname}${url.search}`,
          },
          options,
        )
      : get(url, options);
