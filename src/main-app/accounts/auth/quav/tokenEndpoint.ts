import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import { isNonEmptyText, isText, isWholeNumberIn } from '../../../../foundation/validate/bounded.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

export interface TokenSet {
  accessToken: string;
  tokenType: 'Bearer';
  expiresInSeconds?: number;
  refreshToken?: string;
  idToken?: string;
  scope?: string;
}

/** `message` never holds a token. */
export interface TokenFailure {
  code: 'network_error' | 'blocked_by_proxy' | 'invalid_token_response' | 'token_error';
  message: string;
  httpStatus?: number;
  /** What the endpoint itself calls the error. */
  oauthError?: string;
}

export type TokenAnswer = { ok: true; tokens: TokenSet } | { ok: false; failure: TokenFailure };

const PROXY_HINT = 'a proxy or the sign-in page of this network may have answered';
/** With a page in place of JSON, these come from something between the app and the service. */
const PROXY_STATUSES = new Set([200, 403, 407, 451, 502, 503, 504, 511]);
const LONGEST_ERROR = 200;

const failed = (
  code: TokenFailure['code'],
  message: string,
  more: Pick<TokenFailure, 'httpStatus' | 'oauthError'> = {},
): TokenAnswer => ({ ok: false, failure: { code, message, ...more } });

export async function requestTokens(
  fetch: typeof globalThis.fetch,
  endpoint: string,
  { form, signal }: { form: Record<string, string>; signal?: AbortSignal },
): Promise<TokenAnswer> {
  try {
    const response = await fetch(endpoint, {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded', Accept: 'application/json' },
      body: new URLSearchParams(form).toString(),
      redirect: 'manual',
      signal: signal ?? null,
    });
    const { status: httpStatus } = response;
    if (httpStatus >= 300 && httpStatus < 400) {
      await response.body?.cancel();
      const message = `token endpoint redirected the request (HTTP ${httpStatus}); ${PROXY_HINT}`;
      return failed('blocked_by_proxy', message, { httpStatus });
    }
    const body = await response.text();
    const answer = parseJsonOrUndefined(body);
    if (answer !== undefined) return parseTokenAnswer(answer, httpStatus);
    const message = `token endpoint returned HTTP ${httpStatus} with a non-JSON body (${Buffer.byteLength(body)} bytes)`;
    return PROXY_STATUSES.has(httpStatus)
      ? failed('blocked_by_proxy', `${message}; ${PROXY_HINT}`, { httpStatus })
      : failed('invalid_token_response', message, { httpStatus });
  } catch (error) {
    return failed('network_error', `token request failed: ${errorMessage(error)}`);
  }
}

export function parseTokenAnswer(answer: unknown, httpStatus?: number): TokenAnswer {
  const status = httpStatus === undefined ? {} : { httpStatus };
  const suffix = httpStatus === undefined ? '' : ` (HTTP ${httpStatus})`;
  const invalid = (what: string) => failed('invalid_token_response', `token response ${what}`, status);
  if (!isUnknownRecord(answer)) return invalid(`is not a JSON object${suffix}`);

  const isRefused = httpStatus !== undefined && (httpStatus < 200 || httpStatus > 299);
  if (isRefused || answer.error !== undefined) {
    const { error, error_description: description } = answer;
    const name = isText(error) ? error : 'no error code';
    const text = cleanText(isText(description) ? `${name}: ${description}` : name);
    return failed('token_error', `token endpoint returned ${text}${suffix}`, {
      ...status,
      ...(isText(error) && { oauthError: cleanText(error) }),
    });
  }

  const { access_token: accessToken, token_type: type, expires_in: expiresIn } = answer;
  if (!isNonEmptyText(accessToken)) return invalid('has no access_token');
  if (!isText(type) || type.toLowerCase() !== 'bearer') return invalid('token_type is not Bearer');
  if (expiresIn !== undefined && !isWholeNumberIn(expiresIn, 0))
    return invalid('expires_in is not a non-negative integer');
  const tokens: TokenSet = { accessToken, tokenType: 'Bearer' };
  if (expiresIn !== undefined) tokens.expiresInSeconds = expiresIn;
  for (const [field, name] of [
    ['refresh_token', 'refreshToken'],
    ['id_token', 'idToken'],
    ['scope', 'scope'],
  ] as const) {
    const value = answer[field];
    if (value === undefined) continue;
    if (!isNonEmptyText(value)) return invalid(`${field} is not a non-empty string`);
    tokens[name] = value;
  }
  return { ok: true, tokens };
}

/** The text comes from outside, and ends up in logs. */
const cleanText = (text: string) =>
  text
    .replace(/[\p{C}\s]+/gu, ' ')
    .trim()
    .slice(0, LONGEST_ERROR);
