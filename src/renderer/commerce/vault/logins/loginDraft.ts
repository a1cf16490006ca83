import { VAULT_LENGTHS, type VaultCredential } from '../../../../contracts/host/vault.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { LoginToSave } from '../../../client/vault/mergedItems.ts';
import { text as shared } from '../parts/messages.ts';
import { text } from './messages.ts';
import { readSite } from './sites.ts';

/** If so, the form leaves the name open, and the name follows the website. */
function isNamedBySite({ title, sites: [first = ''] }: VaultCredential): boolean {
  const site = readSite(first);
  return typeof site !== 'string' && site.host === title;
}

/** What a login's form holds. Blank websites don't count. */
export type LoginDraft = Omit<LoginToSave, 'id'>;

export const loginDraftOf = (login: VaultCredential | null): LoginDraft => ({
  title: login && !isNamedBySite(login) ? login.title : '',
  username: login?.username ?? '',
  notes: login?.notes ?? '',
  sites: login?.sites.length ? [...login.sites] : [''],
  password: '',
});

const SITE_TEXTS = {
  'invalid-website': text.invalidWebsite,
  'not-https': text.notHttps,
  'too-long': text.invalidWebsite,
};

export interface LoginProblems {
  /** By their index. */
  sites: ReadonlyMap<number, MessageId>;
  password?: MessageId;
}

/** Reads the form, or says what must be mended. Websites that were saved before stay as they are. */
export function readLoginDraft(
  draft: LoginDraft,
  login: VaultCredential | null,
): { values: LoginToSave } | { problems: LoginProblems } {
  const problems = new Map<number, MessageId>();
  const sites: string[] = [];
  let firstHost = '';
  for (const [place, typed] of draft.sites.entries()) {
    if (typed.trim() === '') continue;
    const site = readSite(typed);
    if (typeof site !== 'string') {
      firstHost ||= site.host;
      sites.push(login?.sites.includes(typed) ? typed : site.site);
    } else if (login?.sites.includes(typed)) sites.push(typed);
    else problems.set(place, SITE_TEXTS[site]);
  }
  const mayLackSite = login !== null && login.sites.length === 0;
  if (sites.length === 0 && problems.size === 0 && !mayLackSite) problems.set(0, text.invalidWebsite);
  const password = passwordProblemOf(draft.password, login === null);
  if (problems.size > 0 || password) return { problems: { sites: problems, ...(password && { password }) } };
  const username = draft.username.trim();
  return {
    values: {
      id: login?.id ?? '',
      title: (draft.title.trim() || firstHost || username).slice(0, VAULT_LENGTHS.title),
      username,
      notes: draft.notes.trim(),
      sites: [...new Set(sites)],
      password: draft.password,
    },
  };
}

function passwordProblemOf(password: string, isNew: boolean): MessageId | undefined {
  if (password.length > VAULT_LENGTHS.password) return shared.tooLong;
  return isNew && password === '' ? text.missingPassword : undefined;
}
