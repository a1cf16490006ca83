/** How the partner's sign-in service is called beside each kind of backend. */
const ISSUER_PREFIXES: Readonly<Record<string, string>> = {
  'api.': 'identity.',
  'api-staging.': 'identity-staging.',
};

/** Who may sign people in to this backend. Nobody, unless the partner runs it. */
export function identityIssuerOf({ protocol, hostname }: URL): string | null {
  const prefix = Object.keys(ISSUER_PREFIXES).find((known) => hostname.startsWith(known));
  if (protocol !== 'https:' || prefix === undefined) return null;
  return `https://${ISSUER_PREFIXES[prefix]}${hostname.slice(prefix.length)}`;
}
