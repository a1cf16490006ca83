const SIGN_IN_HOST = 'login.microsoftonline.com';
/** These stand for whatever organization the user's account is in. */
const SHARED_TENANTS = ['common', 'organizations', 'consumers'];
const CLIENT_ID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
/** The provider's codes for "an administrator has to approve this". */
const APPROVAL_CODES = ['65001', '90094', '90095', '900941', '900971'];
const APPROVAL_ERRORS = ['access_denied', 'consent_required', 'admin_policy_enforced'];

/** A sign-in at the Microsoft account of one organization. */
export interface EntraAuthorization {
  tenant: string;
  clientId: string;
}

export function readEntraAuthorization(authorizationUrl: string): EntraAuthorization | undefined {
  const url = URL.parse(authorizationUrl);
  if (url?.protocol !== 'https:' || url.hostname !== SIGN_IN_HOST) return undefined;
  const [, tenant = ''] = url.pathname.split('/');
  const clientId = url.searchParams.get('client_id') ?? '';
  if (tenant === '' || SHARED_TENANTS.includes(tenant.toLowerCase()) || !CLIENT_ID.test(clientId))
    return undefined;
  return { tenant, clientId };
}

/** Users who may not approve the app themselves get the same refusal as those who press "Cancel". */
export const asksForAdminApproval = ({ error = '', aadsts }: { error?: string; aadsts?: string }): boolean =>
  APPROVAL_ERRORS.includes(error) || (aadsts !== undefined && APPROVAL_CODES.includes(aadsts));

/** Where an administrator allows the app for everybody in the organization. */
export const adminConsentUrl = ({ tenant, clientId }: EntraAuthorization): string =>
  `https://${SIGN_IN_HOST}/${encodeURIComponent(tenant)}/adminconsent?client_id=${encodeURIComponent(clientId)}`;

export const aadstsCodeIn = (text: string): string | undefined => /\bAADSTS(\d{4,8})\b/.exec(text)?.[1];
