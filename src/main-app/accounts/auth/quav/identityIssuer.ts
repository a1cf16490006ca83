/** The host prefix of the partner's sign-in service for each kind of backend. */
const ISSUER_PREFIXES: Readonly<Record<string, string>> = {
  'api.': 'identity.',
  'api-staging.': 'identity-staging.',
};

/** The service that may sign people in to this backend. Null unless the partner runs the backend. */
export function identityIssuerOf({ protocol, hostname }: URL): string | null {
  const prefix = Object.keys(ISSUER_PREFIXES).find((known) => hostname.startsWith(known));
  if (protocol !== 'https:' || prefix === undefined) return null;
  return `https://${ISSUER_PREFIXES[prefix]}${hostname.slice(prefix.length)}`;
}
