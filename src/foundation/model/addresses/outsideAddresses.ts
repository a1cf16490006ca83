/** Pages of the service that open in the browser. The reserved host stands until the service has its own. */
export const outsideAddresses = {
  termsOfService: 'https://www.mivren.example/terms',
} as const;
