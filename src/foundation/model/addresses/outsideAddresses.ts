/** Pages of the service that open in the browser. The reserved host stands until the service has its own. */
export const outsideAddresses = {
  termsOfService: 'https://www.mivren.example/terms',
  website: 'https://www.mivren.example',
  supportEmail: 'support@mivren.example',
  /** Followed by a store's id and a document's; also with `www.`. */
  documents: 'https://mivren.example/pages/',
  stellun: 'https://stellun.example',
  graphite: 'https://app.graphite.example',
} as const;
