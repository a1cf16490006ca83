import { randomBytes } from 'node:crypto';
import { appLinks } from '../../foundation/deeplink/appLinks.ts';
import {
  CODE_HOSTS,
  type CodeHost,
  codeHostOfState,
  codeHostStatePrefix,
  isCodeHost,
} from '../../foundation/model/connectors/codeHosts.ts';
import type { CloudParts } from '../parts.ts';
import { consentPage, expiredPage } from '../sign-in/consentPage.ts';
import { page } from '../sign-in/loginPage.ts';
import type { WebsitePages } from '../sign-in/website.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

const PAGE_PATH = '/code-hosts/authorize';

/** What each code host lets an account's Bots see. Null: everything that the user can see. */
export const codeHostsOf = (account: CloudAccount) =>
  account.keep<Partial<Record<CodeHost, { repositories: string[] | null }>>>('code hosts', () => ({}));

type Scope = 'all' | 'some' | 'owner';
const SOME_REPOSITORIES = ['harbour/atlas-site'];

/** The user's accounts at code hosts. The page gives a link that brings its answer back to the app. */
export function createCodeHosts({ websiteUrl, leadBack }: Pick<CloudParts, 'websiteUrl' | 'leadBack'>) {
  const asked = new Map<string, { account: CloudAccount; code: string; scope: Scope | null }>();

  const linkOf = (state: string, answer: { code: string } | { error: string }) => {
    const host = codeHostOfState(state) ?? 'github';
    return appLinks.buildUrl(`${host}-connect-callback`, { state, ...answer });
  };

  const pages: WebsitePages = {
    [PAGE_PATH](posted) {
      if (!posted)
        return consentPage({
          title: 'Let Orvo Bot read your code?',
          lead: 'Its Bots could read repositories and open pull requests.',
          answers: {
            all: 'All repositories',
            some: `Only ${SOME_REPOSITORIES.join(', ')}`,
            owner: 'Ask the organization’s owner',
            refuse: 'Don’t allow',
          },
        });
      const state = posted.get('state') ?? '';
      const sent = asked.get(state);
      if (!sent) return expiredPage();
      const answer = posted.get('answer');
      const isScope = answer === 'all' || answer === 'some' || answer === 'owner';
      sent.scope = isScope ? answer : null;
      const link = linkOf(state, isScope ? { code: sent.code } : { error: 'access_denied' });
      return page({
        title: isScope ? 'Almost there' : 'Nothing was connected',
        lead: leadBack(link),
      });
    },
  };

  return {
    pages,
    list: (account: CloudAccount) =>
      CODE_HOSTS.map((platform) => {
        const { repositories = null } = codeHostsOf(account)[platform] ?? {};
        return {
          platform,
          isConnected: codeHostsOf(account)[platform] !== undefined,
          ...(repositories && { repositories }),
        };
      }),
    connectUrl(account: CloudAccount, host: CodeHost) {
      const part = () => randomBytes(16).toString('hex');
      const state = `${codeHostStatePrefix(host)}${part()}.${part()}`;
      asked.set(state, { account, code: part(), scope: null });
      return { url: `${websiteUrl()}${PAGE_PATH}#${new URLSearchParams({ state })}`, state };
    },
    complete(account: CloudAccount, { state, code }: { state: string; code?: string | undefined }) {
      const [host, sent] = [codeHostOfState(state), asked.get(state)];
      asked.delete(state);
      if (!host || sent?.account !== account || sent.code !== code || sent.scope === null)
        throw new Refused('forbidden', 'This sign-in has expired. Start again.', 'scm-connect/refused');
      if (sent.scope === 'owner') return { isConnected: false };
      codeHostsOf(account)[host] = { repositories: sent.scope === 'some' ? SOME_REPOSITORIES : null };
      return { isConnected: true };
    },
    disconnect(account: CloudAccount, platform: string) {
      if (!isCodeHost(platform))
        throw new Refused('not-found', `${platform} isn’t a code host of this cloud.`);
      delete codeHostsOf(account)[platform];
    },
  };
}
