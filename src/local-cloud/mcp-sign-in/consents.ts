import { randomUUID } from 'node:crypto';
import { escapeMarkup } from '../../foundation/escapeMarkup.ts';
import {
  loopbackAddressIn,
  relayedState,
  relayRedirectUriOf,
  SIGN_IN_RELAY_PATH,
} from '../../foundation/mcp/signInRelay.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { CloudParts } from '../parts.ts';
import type { CallHandler } from '../serving/desk.ts';
import type { Response } from '../serving/loopback.ts';
import { page } from '../sign-in/loginPage.ts';

const CONSENT_PATH = '/connect/consent';

export interface Consent {
  /** What the user is asked to connect, as the page names it. */
  name: string;
  /** Where the browser goes once the user has decided. Without it, the page only says so. */
  redirectUri?: string;
  /** Called with the user's decision, where no browser comes back with a code. */
  onDecided?: (isGranted: boolean) => void;
}

interface OpenConsent extends Consent {
  code: string | null;
}

/** The pages on which users let the app use a service. This cloud is every service's identity provider. */
export interface Consents {
  /** Gives the address that the browser is to open. */
  ask(consent: Consent): { stateId: string; url: string };
  /** Whether the browser came back with the code that it was given. */
  isApproved(stateId: string, code: string): boolean;
  paths: Record<string, CallHandler>;
}

export function createConsents({ habits, backendUrl, websiteUrl }: CloudParts): Consents {
  const open = new Map<string, OpenConsent>();
  const answer = (response: Response, status: number, content: Parameters<typeof page>[0]) => {
    response.writeHead(status, {
      'content-type': 'text/html; charset=utf-8',
      'referrer-policy': 'no-referrer',
    });
    response.end(
      page(content).replace(
        '"/loginPage.css">',
        `"${websiteUrl()}/loginPage.css"><link rel="icon" href="data:,">`,
      ),
    );
  };

  const serve: CallHandler = (request, response, note) => {
    const { searchParams: params } = new URL(request.url ?? '/', backendUrl());
    note({ body: Object.fromEntries(params) });
    const stateId = params.get('state') ?? '';
    const consent = open.get(stateId);
    if (!consent)
      return answer(response, 404, {
        title: 'This link has expired',
        lead: 'Go back to Orvo Bot and try again.',
      });
    const decided = params.has('approve') || params.has('deny');
    if (!decided || habits.mcp?.consent === 'unanswered') {
      const link = (decision: string) =>
        escapeMarkup(`${CONSENT_PATH}?${new URLSearchParams({ state: stateId, [decision]: '1' })}`);
      return answer(response, 200, {
        title: `Connect ${escapeMarkup(consent.name)}?`,
        lead: `Orvo Bot would like to use your account at ${escapeMarkup(consent.name)}.`,
        form: `<p class="lead"><a href="${link('approve')}">Allow</a> · <a href="${link('deny')}">Don’t allow</a></p>`,
      });
    }
    const isGranted = params.has('approve') && habits.mcp?.consent !== 'refused';
    if (isGranted) consent.code ??= randomUUID();
    consent.onDecided?.(isGranted);
    if (!consent.redirectUri)
      return answer(response, 200, {
        title: isGranted ? `${escapeMarkup(consent.name)} is connected` : 'Nothing was connected',
        lead: 'You can close this page.',
      });
    const back = new URL(consent.redirectUri);
    back.searchParams.set('state', stateId);
    if (isGranted) back.searchParams.set('code', consent.code ?? '');
    else back.searchParams.set('error', 'access_denied');
    response.writeHead(302, { location: back.href }).end();
  };

  const relay: CallHandler = (request, response) => {
    const { searchParams } = new URL(request.url ?? '/', backendUrl());
    const to = loopbackAddressIn(searchParams.get('state') ?? '');
    if (to?.protocol !== 'http:' || !isLoopbackHostname(to.hostname))
      return answer(response, 404, { title: 'This link leads nowhere', lead: 'Go back to Orvo Bot.' });
    to.search = searchParams.toString();
    response.writeHead(302, { location: to.href }).end();
  };

  return {
    ask(consent) {
      const { redirectUri } = consent;
      // Apps on this computer listen on any free port, so only the host is checked.
      if (redirectUri && !isLoopbackHostname(URL.parse(redirectUri)?.hostname ?? ''))
        throw new Error(`The consent can’t lead to ${redirectUri}.`);
      const isRelayed = redirectUri !== undefined && habits.mcp?.relaysSignIns === true;
      const stateId = isRelayed ? relayedState(randomUUID(), redirectUri) : randomUUID();
      const returnsTo = isRelayed ? relayRedirectUriOf(backendUrl()) : redirectUri;
      open.set(stateId, { ...consent, ...(returnsTo && { redirectUri: returnsTo }), code: null });
      const params = new URLSearchParams({
        response_type: 'code',
        ...(returnsTo && { redirect_uri: returnsTo }),
        state: stateId,
      });
      return { stateId, url: `${backendUrl()}${CONSENT_PATH}?${params}` };
    },
    isApproved: (stateId, code) => code !== '' && open.get(stateId)?.code === code,
    paths: { [CONSENT_PATH]: serve, [SIGN_IN_RELAY_PATH]: relay },
  };
}
