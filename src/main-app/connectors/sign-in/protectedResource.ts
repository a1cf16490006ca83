import type { Clock } from '../../../foundation/clock.ts';
import { isAllowedMcpServerUrl } from '../../../foundation/mcp/serverUrl.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord, textEntriesOf } from '../../../foundation/validate/records.ts';
import { isRedirect } from '../../link-fetch/boundedGet.ts';
import type { FetchResource } from '../../link-fetch/followRedirects.ts';
import { readBodyWithCap } from '../../accounts/account-data/cappedBody.ts';

/** What an MCP server's own description says about signing in to it, beyond the standard. */
export interface ProtectedResourceExtensions {
  clientId?: string;
  authorizationParams?: Record<string, string>;
  omitResourceIndicator?: true;
  omitConsentPrompt?: true;
  rejectsCustomSchemeRedirects?: true;
  unauthenticatedConnect?: true;
  /** The provider wants the browser sent back to 127.0.0.1, not to localhost. */
  loopbackIpv4?: true;
  backendOnlyTokenExchange?: true;
}

const FLAGS = {
  mivren_omit_resource_indicator: 'omitResourceIndicator',
  mivren_omit_consent_prompt: 'omitConsentPrompt',
  mivren_rejects_custom_scheme_redirects: 'rejectsCustomSchemeRedirects',
  mivren_unauthenticated_connect: 'unauthenticatedConnect',
  mivren_loopback_ipv4: 'loopbackIpv4',
  mivren_backend_only_token_exchange: 'backendOnlyTokenExchange',
} as const;

function readProtectedResourceExtensions(document: unknown): ProtectedResourceExtensions {
  if (!isUnknownRecord(document)) return {};
  const { mivren_client_id: clientId, mivren_authorization_params: given } = document;
  const authorizationParams = textEntriesOf(given);
  return {
    ...(typeof clientId === 'string' && clientId !== '' && { clientId }),
    ...(Object.keys(authorizationParams).length > 0 && { authorizationParams }),
    ...Object.fromEntries(
      Object.entries(FLAGS).flatMap(([key, name]) => (document[key] === true ? [[name, true]] : [])),
    ),
  };
}

const CACHE_MS = 10 * 60_000;
/** The size once unpacked. */
const MOST_BYTES = 64 * 1024;
/** The user has pressed "Connect" and waits. */
const FETCH_TIMEOUT_MS = 3000;

export type FetchProtectedResourceMetadata = (
  serverUrl: string,
) => Promise<ProtectedResourceExtensions | undefined>;

/**
 * Without an answer, the sign-in goes the standard way. The user has chosen the server, which may be in their own
 * network. Any address that it sends the reader on to must be public, or the server could make the host call whatever
 * runs here.
 */
export function createProtectedResourceReader({
  fetch,
  fetchPublic,
  clock,
}: {
  fetch: typeof globalThis.fetch;
  fetchPublic: FetchResource;
  clock: Clock;
}): FetchProtectedResourceMetadata {
  const read = async (url: string, signal: AbortSignal): Promise<unknown> => {
    const response = await fetch(url, { signal, redirect: 'manual' });
    const location = isRedirect(response.status) ? response.headers.get('location') : null;
    if (location !== null) {
      await response.body?.cancel();
      const target = URL.parse(location, url)?.href ?? location;
      const { statusCode, body } = await fetchPublic(target, {
        accept: 'application/json',
        maxBytes: MOST_BYTES,
      });
      return documentOf(statusCode, body);
    }
    return documentOf(response.status, await readBodyWithCap(response, MOST_BYTES));
  };

  const cache = new Map<string, { metadata: ProtectedResourceExtensions; expiresAtMs: number }>();
  const deadline = createDeadlinePolicy({
    name: 'mcp-protected-resource',
    timeoutMs: FETCH_TIMEOUT_MS,
    clock,
  });
  return async (serverUrl) => {
    if (!isAllowedMcpServerUrl(serverUrl)) return undefined;
    const { origin, pathname } = new URL(serverUrl);
    const url = `${origin}/.well-known/oauth-protected-resource${pathname.replace(/\/+$/, '')}`;
    const cached = cache.get(url);
    if (cached && cached.expiresAtMs > clock.monotonicNow()) return cached.metadata;
    try {
      const document = await deadline.run((signal) => read(url, signal));
      const metadata = readProtectedResourceExtensions(document);
      cache.set(url, { metadata, expiresAtMs: clock.monotonicNow() + CACHE_MS });
      return metadata;
    } catch {
      return undefined;
    }
  };
}

function documentOf(status: number, body: Uint8Array | null): unknown {
  const document = status === 200 && body ? parseJsonOrUndefined(Buffer.from(body).toString()) : undefined;
  if (document === undefined)
    throw new Error(`The server returned no description of its sign-in (HTTP ${status}).`);
  return document;
}
