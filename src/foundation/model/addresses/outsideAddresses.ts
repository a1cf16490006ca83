/** Pages of the service that open in the browser. A reserved host is used until the service has its own. */
export const outsideAddresses = {
  termsOfService: 'https://www.mivren.example/terms',
  privacyPolicy: 'https://www.mivren.example/privacy',
  referralTerms: 'https://www.mivren.example/terms/referrals',
  website: 'https://www.mivren.example',
  /** Followed by a platform, such as "linux-x64", and the name of the file. */
  downloads: 'https://www.mivren.example/download/orvo-bot/',
  supportEmail: 'support@mivren.example',
  support: 'https://www.mivren.example/support',
  /** Followed by a store's id and a document's; also with `www.`. */
  documents: 'https://mivren.example/pages/',
  stellun: 'https://stellun.example',
  zell: 'https://zell.example',
  linkWallet: 'https://link.example/wallet',
  graphite: 'https://app.graphite.example',
  experimentsConsole: 'https://console.statsig.example',
  flightSearch: 'https://flights.example/search',
  /** Pages of the sources that maps and places must credit. */
  mapCredits: {
    mapbox: 'https://www.mapbox.com/',
    mapFeedback: 'https://apps.mapbox.com/feedback/',
    openStreetMap: 'https://www.openstreetmap.org/copyright',
    yelp: 'https://www.yelp.com/',
  },
  /** Booking pages, by the airline's two-character code. */
  airlines: {
    AS: 'https://www.as.airline.example',
    DL: 'https://www.dl.airline.example',
    UA: 'https://www.ua.airline.example',
    WN: 'https://www.wn.airline.example',
    // The airlines of the local cloud.
    P0: 'https://petrel.example.test',
    Q0: 'https://swiftwing.example.test',
    ZZ: 'https://heron-air.example.test',
  },
} as const;
