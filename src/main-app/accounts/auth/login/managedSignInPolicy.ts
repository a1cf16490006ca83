import { isOneOf } from '../../../../foundation/validate/records.ts';
import { type PolicySystem, policySystem, readPolicySources } from './managedPolicySources.ts';

/** Which accounts an organization lets sign in on the computers that it manages. */
export interface SignInPolicy {
  enforced: boolean;
  allowedOrganizationIds: string[];
  allowedTeamIds: string[];
  allowedLoginEmails: string[];
  allowedLoginDomains: string[];
}

/** The policy in the form that the backend takes. Undefined when there is none. */
export async function readManagedSignInPolicy(
  system: PolicySystem = policySystem,
): Promise<string | undefined> {
  let first: SignInPolicy | undefined;
  for await (const values of readPolicySources(system)) {
    const policy = normalizeSignInPolicy(values);
    if (policy.enforced) return encodeSignInPolicy(policy);
    if (!first && Object.values(policy).some((list) => Array.isArray(list) && list.length > 0))
      first = policy;
  }
  return first && encodeSignInPolicy(first);
}

const normalizeSignInPolicy = (values: Readonly<Record<string, unknown>>): SignInPolicy => ({
  enforced: isOneOf([true, 1, '1', 'true', 'yes'], lowerCased(values.SignInEnforcement)),
  allowedOrganizationIds: distinct(listOf(values.AllowedOrganizationIds)),
  allowedTeamIds: distinct(
    [values.AllowedTeamIds, values.AllowedTeamId].flatMap(listOf).filter((id) => /^[1-9]\d*$/.test(id)),
  ),
  allowedLoginEmails: distinct(
    listOf(values.AllowedLoginEmails)
      .map((email) => email.toLowerCase())
      .filter((email) => email.includes('@')),
  ),
  allowedLoginDomains: distinct(
    listOf(values.AllowedLoginDomains)
      .map((domain) => domain.toLowerCase().replace(/^@|\.$/g, ''))
      .filter((domain) => DOMAIN.test(domain)),
  ),
});

const DOMAIN = /^(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z\d-]{2,}$/;

/** The order of the members is part of the format. */
const encodeSignInPolicy = (policy: SignInPolicy): string =>
  `v1.${Buffer.from(JSON.stringify(policy)).toString('base64url')}`;

/** A list, or a text with its members between commas, semicolons, blanks or the registry's own "\0". */
const listOf = (value: unknown): string[] =>
  (Array.isArray(value) ? value : [value])
    .filter((item) => typeof item === 'string' || typeof item === 'number')
    .flatMap((item) => String(item).split(/\\0|[,;\s]+/))
    .filter((item) => item !== '');

const lowerCased = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : value);

const distinct = (items: string[]): string[] => [...new Set(items)];
