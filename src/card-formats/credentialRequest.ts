import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { SendMessagePayload } from './transcriptEntry.ts';

/** The `store` of a request for a login in the app's own vault. Any other login is 1Password's. */
export const VAULT_STORE = 'orvo_bot_vault';

/** A Bot asks to sign in somewhere with one login, which the user allows here. */
export interface LoginRequest {
  kind: 'browser-login';
  isInVault: boolean;
  credentialId: string;
  connectionId: string;
  /** The login's revision as the Bot has seen it. */
  catalogRevision: string;
  targetSite: string | null;
  /** Allowing it also adds this site to the login. */
  addSite: { registrableDomain: string } | null;
  purpose: string | null;
}

/** 1Password itself asks the user, who picks the logins there. */
export interface AccessRequest {
  kind: 'brokered-login';
  accessRequestId: string;
  /** Opens the request in 1Password. */
  appLink: string;
  /** What the Bot would like to sign in to. */
  labels: string[];
  purpose: string | null;
}

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() !== '' ? value : null);

/** Null for a request that lacks what an answer needs, or of a kind that this app doesn't know. */
export function credentialRequestOf(message: SendMessagePayload): LoginRequest | AccessRequest | null {
  const request = isUnknownRecord(message.credentialRequest) ? message.credentialRequest : {};
  const purpose = textOf(request.purpose);
  if (request.kind === 'brokered-login') {
    const [accessRequestId, appLink] = [textOf(request.accessRequestId), textOf(request.appLink)];
    const entries = Array.isArray(request.entries) ? request.entries.filter(isUnknownRecord) : [];
    const labels = entries.flatMap(({ label }) => textOf(label) ?? []);
    return accessRequestId && appLink
      ? { kind: 'brokered-login', accessRequestId, appLink, labels, purpose }
      : null;
  }
  const [credentialId, connectionId] = [textOf(request.credentialId), textOf(request.connectionId)];
  const catalogRevision = textOf(request.catalogRevision);
  if (request.kind !== 'browser-login' || !credentialId || !connectionId || !catalogRevision) return null;
  const domain = isUnknownRecord(request.addSite) ? textOf(request.addSite.registrableDomain) : null;
  return {
    kind: 'browser-login',
    isInVault: request.store === VAULT_STORE,
    credentialId,
    connectionId,
    catalogRevision,
    targetSite: textOf(request.targetSite),
    addSite: domain === null ? null : { registrableDomain: domain },
    purpose,
  };
}

export type CredentialResolution = 'approved' | 'denied' | 'failed' | 'filling';

/** Null while the user is asked, also when they are asked again after a failure that may be retried. */
export const credentialResolutionOf = (value: unknown): CredentialResolution | null =>
  value === 'approved' || value === 'denied' || value === 'failed' || value === 'filling' ? value : null;
