import { randomBytes } from 'node:crypto';
import { appLinks } from '../../foundation/deeplink/appLinks.ts';
import { escapeMarkup } from '../../foundation/escapeMarkup.ts';
import type { CloudParts } from '../parts.ts';
import { consentPage, expiredPage } from '../sign-in/consentPage.ts';
import { approveOrRefuse, formFromFragment, page } from '../sign-in/loginPage.ts';
import type { WebsitePages } from '../sign-in/website.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { onePasswordOf } from './account.ts';

const AUTHORIZE = '/onepassword/authorize';
const CALLBACK = '/onepassword/callback';
const APPROVE = '/orvo-bot/onepassword/approve';

const VALID_FOR_MS = 10 * 60_000;

const token = () => randomBytes(24).toString('base64url');

interface StartedLogin {
  account: CloudAccount;
  code: string;
  /** Reaches the app after the "#" of the address. Without it, the login can't be completed. */
  key: string;
  hasKey: boolean;
  untilMs: number;
}

/** 1Password's pages about the app. They lead back to an address of the app's, and offer a link for other browsers. */
export function createLoginPages({
  clock,
  websiteUrl,
  leadBack,
}: Pick<CloudParts, 'clock' | 'websiteUrl' | 'leadBack'>) {
  const started = new Map<string, StartedLogin>();
  /** Who was asked in 1Password, by access request. */
  const asked = new Map<string, CloudAccount>();

  const pages: WebsitePages = {
    [AUTHORIZE](posted) {
      if (!posted)
        return consentPage({
          title: 'Let Orvo Bot ask for logins?',
          lead: '1Password will ask you about each one.',
          answers: { allow: 'Allow', 'without-key': 'Allow, without a key', refuse: 'Don’t allow' },
        });
      const state = posted.get('state') ?? '';
      const login = started.get(state);
      if (!login) return expiredPage();
      const answer = posted.get('answer');
      const back = new URL(CALLBACK, websiteUrl());
      back.searchParams.set('state', state);
      const isAllowed = answer === 'allow' || answer === 'without-key';
      if (isAllowed) back.searchParams.set('code', login.code);
      else back.searchParams.set('error', 'access_denied');
      if (answer === 'allow') back.hash = new URLSearchParams({ integration_key: login.key }).toString();
      const link = appLinks.buildUrl('onepassword-oauth-callback', {
        state,
        ...(isAllowed ? { code: login.code } : { error: 'access_denied' }),
        ...(answer === 'allow' && { integrationKey: login.key }),
      });
      const html = page({ title: isAllowed ? 'Almost there' : 'Nothing was shared', lead: leadBack(link) });
      // A window of the app's own closes at that address. In any other browser, the user follows the link.
      const refresh = `<meta http-equiv="refresh" content="1;url=${escapeMarkup(back.href)}">`;
      return html.replace('<head>', `<head>${refresh}`);
    },
    [CALLBACK]: () => page({ title: 'You can close this page', lead: 'Go back to Orvo Bot.' }),
    [APPROVE](posted) {
      if (!posted)
        return page({
          title: 'Share logins with Orvo Bot?',
          lead: 'It would like to sign in to Tidewater Ferries.',
          form: formFromFragment('access_request_id', approveOrRefuse),
        });
      const accessRequestId = posted.get('access_request_id') ?? '';
      const account = asked.get(accessRequestId);
      if (!account) return expiredPage();
      const isApproved = posted.get('answer') === 'approve';
      onePasswordOf(account).decisions[accessRequestId] = isApproved ? 'approved' : 'denied';
      const status = isApproved ? 'authorized' : 'denied';
      return page({
        title: isApproved ? 'Shared' : 'Nothing was shared',
        lead: leadBack(appLinks.buildUrl('onepassword-approval-callback', { accessRequestId, status })),
      });
    },
  };

  const require = (account: CloudAccount, state: string): StartedLogin => {
    const login = started.get(state);
    if (login?.account !== account || clock.now() > login.untilMs)
      throw new Refused('forbidden', 'This sign-in has expired. Start again.');
    return login;
  };

  return {
    pages,
    start(account: CloudAccount) {
      const state = token();
      const untilMs = clock.now() + VALID_FOR_MS;
      started.set(state, { account, code: token(), key: `ops_${token()}`, hasKey: false, untilMs });
      const redirectUri = new URL(CALLBACK, websiteUrl()).href;
      const authorizeUrl = new URL(AUTHORIZE, websiteUrl());
      authorizeUrl.searchParams.set('redirect_uri', redirectUri);
      authorizeUrl.hash = new URLSearchParams({ state }).toString();
      return {
        authorizeUrl: authorizeUrl.href,
        state,
        redirectUri,
        expiresAtMs: BigInt(untilMs),
      };
    },
    takeKey(account: CloudAccount, { state, integrationKey }: { state: string; integrationKey: string }) {
      const login = require(account, state);
      if (login.key !== integrationKey) throw new Refused('invalid', 'That key isn’t 1Password’s.');
      login.hasKey = true;
    },
    complete(account: CloudAccount, { state, code, error }: { state: string; code: string; error: string }) {
      const login = require(account, state);
      started.delete(state);
      if (error !== '') return;
      if (login.code !== code) throw new Refused('forbidden', 'This sign-in has expired. Start again.');
      if (!login.hasKey) throw new Refused('invalid', '1Password returned no key. Allow access again.');
      onePasswordOf(account).official = { connectedAtMs: clock.now(), syncedAtMs: clock.now() };
    },
    askForAccess(account: CloudAccount) {
      const accessRequestId = token();
      asked.set(accessRequestId, account);
      return {
        accessRequestId,
        appLink: `onepassword://access-requests?access_request_reference=${token()}`,
      };
    },
  };
}

export type LoginPages = ReturnType<typeof createLoginPages>;
