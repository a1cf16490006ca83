import type { JWTPayload } from 'jose';
import { decodeProtectedHeader } from 'jose/decode/protected_header';
import * as errors from 'jose/errors';
import { decodeJwt } from 'jose/jwt/decode';
import { jwtVerify } from 'jose/jwt/verify';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { isNonEmptyText, isNumberIn, isText } from '../../../../foundation/validate/bounded.ts';
import type { PinnedKeys } from './pinnedKeys.ts';

export type IdentityRefusalCode =
  | 'invalid_options'
  | 'malformed'
  | 'unsupported_alg'
  | 'unsupported_header'
  | 'missing_kid'
  | 'unknown_kid'
  | 'bad_signature'
  | 'expired'
  | 'wrong_issuer'
  | 'audience_mismatch'
  | 'invalid_typ'
  | 'not_yet_valid'
  | 'invalid_claim'
  | 'missing_subject';

export interface VerifiedIdentity {
  userId: string;
  principalType?: string;
  principalId?: string;
  teamId?: string;
  issuer: string;
  expiresAtUnixSeconds: number;
  clientId?: string;
}

export type IdentityVerdict =
  | { verified: true; identity: VerifiedIdentity }
  | { verified: false; code: IdentityRefusalCode; message: string };

export interface VerificationOptions {
  jwks: PinnedKeys;
  issuer: string;
  /** The token must be for one of these, or have been issued to it. */
  audience?: string | readonly string[];
  clockSkewSeconds?: number;
  nowUnixSeconds?: number;
}

const LONGEST_TOKEN = 16_384;
const CLOCK_SKEW_SECONDS = 60;

const refusal = (code: IdentityRefusalCode, message: string) => ({ verified: false, code, message }) as const;
const jsonOf = (value: unknown) => JSON.stringify(value ?? null);

/** Tells whose access token it is, if one of the pinned keys has signed it. */
export async function verifyIdentityJwt(
  token: string,
  options: VerificationOptions,
): Promise<IdentityVerdict> {
  const { jwks, clockSkewSeconds = CLOCK_SKEW_SECONDS, nowUnixSeconds = Date.now() / 1000 } = options;
  const issuer = options.issuer.trim();
  if (issuer === '') return refusal('invalid_options', 'issuer is unset');
  if (!isNumberIn(nowUnixSeconds, 0)) return refusal('invalid_options', 'the time is no usable number');
  if (!isNumberIn(clockSkewSeconds, 0))
    return refusal('invalid_options', 'the clock skew is no usable number');
  const audience = options.audience === undefined ? null : [options.audience].flat().filter(isNonEmptyText);
  if (audience?.length === 0) return refusal('invalid_options', 'audience is set but empty');

  if (token.length > LONGEST_TOKEN) return refusal('malformed', 'token is too long');
  if (token.split('.').length !== 3) return refusal('malformed', 'token is not a compact JWS');
  const header = attemptSync(() => decodeProtectedHeader(token));
  if (!header.ok) return refusal('malformed', 'header is not a base64url JSON object');
  const { alg, crit, kid } = header.value;
  if (alg !== 'ES256') return refusal('unsupported_alg', `alg ${jsonOf(alg)} is not ES256`);
  if (crit !== undefined) return refusal('unsupported_header', 'crit header is not supported');
  if (!isNonEmptyText(kid)) return refusal('missing_kid', 'header has no kid');
  const key = jwks.get(kid);
  if (!key) return refusal('unknown_kid', `kid ${jsonOf(kid)} is not in the pinned JWKS`);

  try {
    const { payload } = await jwtVerify(token, key, {
      algorithms: ['ES256'],
      issuer,
      typ: 'at+jwt',
      requiredClaims: ['exp', 'iat'],
      clockTolerance: clockSkewSeconds,
      currentDate: new Date(nowUnixSeconds * 1000),
    });
    return identityOf(payload, { issuer, audience, latestIssueSeconds: nowUnixSeconds + clockSkewSeconds });
  } catch (error) {
    return refusalOf(error, token);
  }
}

function identityOf(
  payload: JWTPayload,
  of: { issuer: string; audience: readonly string[] | null; latestIssueSeconds: number },
): IdentityVerdict {
  const { exp, iat, sub, aud, client_id, principal_id, principal_type, team_id } = payload;
  if (!isNumberIn(exp, -Number.MAX_VALUE) || !isNumberIn(iat, -Number.MAX_VALUE))
    return refusal('invalid_claim', 'exp or iat is not a finite number');
  if (iat > of.latestIssueSeconds) return refusal('not_yet_valid', 'iat is in the future');
  if (![client_id, principal_id, principal_type, team_id].every(isTextOrAbsent))
    return refusal('invalid_claim', 'client_id, principal_id, principal_type, or team_id is not a string');
  const holders = [aud, client_id].flat();
  if (of.audience && !of.audience.some((expected) => holders.includes(expected)))
    return refusal('audience_mismatch', 'neither aud nor client_id matches the expected audience');
  if (!isNonEmptyText(sub)) return refusal('missing_subject', 'sub is missing');
  return {
    verified: true,
    identity: {
      userId: sub,
      issuer: of.issuer,
      expiresAtUnixSeconds: exp,
      ...(isText(principal_type) && { principalType: principal_type }),
      ...(isText(principal_id) && { principalId: principal_id }),
      ...(isText(team_id) && { teamId: team_id }),
      ...(isText(client_id) && { clientId: client_id }),
    },
  };
}

const isTextOrAbsent = (claim: unknown) => claim === undefined || isText(claim);

function refusalOf(error: unknown, token: string): IdentityVerdict {
  const message = (error instanceof Error && error.message) || 'token could not be verified';
  if (error instanceof errors.JOSEAlgNotAllowed || error instanceof errors.JOSENotSupported)
    return refusal('unsupported_alg', message);
  if (error instanceof errors.JWKSNoMatchingKey || error instanceof errors.JWKSMultipleMatchingKeys)
    return refusal('unknown_kid', message);
  if (error instanceof errors.JWSSignatureVerificationFailed)
    return refusal('bad_signature', 'signature does not verify');
  if (error instanceof errors.JWTExpired) return refusal('expired', 'token is expired');
  if (!(error instanceof errors.JWTClaimValidationFailed)) return refusal('malformed', message);
  const { claim, reason } = error;
  if (claim === 'iss') {
    const claims = attemptSync(() => decodeJwt(token));
    return refusal(
      'wrong_issuer',
      `iss ${jsonOf(claims.ok ? claims.value.iss : null)} is not the pinned issuer`,
    );
  }
  if (claim === 'aud') return refusal('audience_mismatch', 'aud does not include the expected audience');
  if (claim === 'typ') return refusal('invalid_typ', message);
  if ((claim === 'nbf' || claim === 'iat') && reason === 'check_failed')
    return refusal('not_yet_valid', `${claim} is in the future`);
  return refusal('invalid_claim', message);
}
