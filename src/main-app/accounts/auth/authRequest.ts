import { isNonEmptyText } from '../../../foundation/validate/bounded.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { CredentialPair } from '../../../main-core/secrets/secretStorage.ts';
import { signInPolicyViolation } from '../../../contracts/host/backendWire.ts';

export interface AuthRequest {
  backendUrl: string;
  path: string;
  body?: object;
  headers?: Readonly<Record<string, string>>;
  signal?: AbortSignal;
}

export interface AuthAnswer {
  status: number;
  isOk: boolean;
  /** Undefined when the text isn't JSON. */
  body: unknown;
}

/** The sign-in's own calls to the backend, which need nobody to be signed in. */
export async function postAuth(fetch: typeof globalThis.fetch, request: AuthRequest): Promise<AuthAnswer> {
  const { backendUrl, path, body = {}, headers, signal } = request;
  const response = await fetch(new URL(path, backendUrl), {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
    // The request holds secrets, which a redirect could carry to another host.
    redirect: 'manual',
    ...(signal && { signal }),
  });
  return { status: response.status, isOk: response.ok, body: parseJsonOrUndefined(await response.text()) };
}

export const isPolicyRefusal = ({ status, body }: AuthAnswer): boolean =>
  status === 403 && isUnknownRecord(body) && body.error === signInPolicyViolation;

export function parseCredentialPair(value: unknown): CredentialPair | undefined {
  const { accessToken, refreshToken } = isUnknownRecord(value) ? value : {};
  return isNonEmptyText(accessToken) && isNonEmptyText(refreshToken)
    ? { accessToken, refreshToken }
    : undefined;
}
