/** The host as sockets take it: an IPv6 address without its brackets. */
export const bareHostOf = ({ hostname }: URL): string => hostname.replace(/^\[|\]$/g, '');

export const portOf = ({ port, protocol }: URL): number =>
  Number(port || (protocol === 'https:' || protocol === 'wss:' ? 443 : 80));

/** Host and port, the latter even where it is the scheme's own. */
export const authorityOf = (url: URL): string => `${url.hostname}:${portOf(url)}`;
