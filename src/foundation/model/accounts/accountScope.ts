import { createHash } from 'node:crypto';
import { decodeJwt } from 'jose/jwt/decode';
import { attemptSync } from '../../attemptSync.ts';

/**
 * Names an account on this computer. Code that works for an account keeps the scope that it began with, and stops when
 * another account has taken its place.
 */
export type AccountScope = string & { readonly accountScope: unique symbol };

/** Covers the time that a call takes to reach the backend, and a small difference between the clocks. */
const REFRESH_LEAD_MS = 60_000;

export const accountScopeOfPrincipal = ({ principal }: { principal: string }): AccountScope =>
  createHash('sha256').update(principal).digest('hex').slice(0, 32) as AccountScope;

/** A token that names nobody gets a scope of its own, which equals no account's. */
export const accountScopeOfToken = ({ accessToken }: { accessToken: string }): AccountScope =>
  tokenSubjectScope(accessToken) ?? accountScopeOfPrincipal({ principal: `token:${accessToken}` });

export function tokenSubjectScope(accessToken: string | null | undefined): AccountScope | undefined {
  const { sub } = claimsOf(accessToken);
  return typeof sub === 'string' && sub ? accountScopeOfPrincipal({ principal: sub }) : undefined;
}

export function getAccessTokenExpiryMs(accessToken: string): number | null {
  const { exp } = claimsOf(accessToken);
  return typeof exp === 'number' && Number.isFinite(exp) ? exp * 1000 : null;
}

/**
 * A token that hides its expiry is used until the backend refuses it. Where its arrival is known, its lifetime counts
 * from then on, since this computer's clock may be hours off.
 */
export function shouldRefreshAccessToken(accessToken: string, nowMs: number, arrivedAtMs?: number): boolean {
  const { iat } = claimsOf(accessToken);
  const expiryMs = getAccessTokenExpiryMs(accessToken);
  if (expiryMs === null) return false;
  const clockLeadMs = arrivedAtMs === undefined || typeof iat !== 'number' ? 0 : arrivedAtMs - iat * 1000;
  return expiryMs + clockLeadMs - nowMs <= REFRESH_LEAD_MS;
}

/** Read, not trusted: the backend alone checks signatures. */
function claimsOf(accessToken: string | null | undefined): Record<string, unknown> {
  const decoded = attemptSync(() => decodeJwt(accessToken ?? ''));
  return decoded.ok ? decoded.value : {};
}
