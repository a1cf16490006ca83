/** What the words of an error tell, for reports, which never hold the words. The first that matches counts. */
const CLASSES = [
  [
    'registration_unavailable',
    /dynamic client registration|register as a client|pre-registered oauth client/,
  ],
  ['oauth_client_unconfigured', /oauth client is not configured/],
  ['oauth_web_page', /web page instead of its sign-in settings/],
  ['client_only', /only run in local environments/],
  ['tailnet', /tailscale|tailnet/],
  ['egress_blocked', /network blocked mivren/],
  ['access_disabled', /mcp turned off|not enabled for any of your groups/],
  [
    'unconfigured',
    /unresolved variables|finish plugin setup|missing a url|invalid mcp server url|not an http server|did not expose an oauth authorization endpoint/,
  ],
  ['refresh_unavailable', /sign-in provider is temporarily unavailable/],
  ['refresh_race', /being refreshed elsewhere/],
  ['fresh_token_rejected', /rejected the access token it had just issued/],
  ['rate_limited', /rate limit|too many requests/],
  ['unauthorized', /\bunauthori[sz]ed\b|invalid_token/],
  ['forbidden', /\bforbidden\b|access denied|\brbac\b|permission denied/],
  ['not_found', /not found or not accessible|\bnot found\b/],
  ['timeout', /timed out|\btimeout\b|etimedout|deadline exceeded/],
  ['dns', /enotfound|eai_again|getaddrinfo/],
  ['refused', /econnrefused|econnreset|ehostunreach|enetunreach|socket hang up/],
  ['tls', /certificate|\btls\b|\bssl\b|handshake/],
] as const;

const STATUS = /\b(?:http |status(?: ?code)?):? ?\(?(\d{3})\b/;

export type SignInFailureClass =
  (typeof CLASSES)[number][0] | 'http_5xx' | 'http_4xx' | 'no_detail' | 'other';

export function signInFailureClassOf(error: string | undefined): SignInFailureClass {
  const text = error?.trim().toLowerCase();
  if (!text) return 'no_detail';
  const named = CLASSES.find(([, words]) => words.test(text));
  if (named) return named[0];
  const status = httpStatusIn(text);
  if (status !== undefined && status >= 500 && status < 600) return 'http_5xx';
  return status !== undefined && status >= 400 && status < 500 ? 'http_4xx' : 'other';
}

function httpStatusIn(text: string): number | undefined {
  const [, digits] = STATUS.exec(text.toLowerCase()) ?? [];
  return digits === undefined ? undefined : Number(digits);
}
