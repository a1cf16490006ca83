import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { hostOfSite } from './sites.ts';

type Login = Pick<VaultCredential, 'title' | 'username' | 'sites'>;

/** The site whose mark stands for the login. */
export const loginHostOf = ({ sites }: Pick<Login, 'sites'>): string | undefined => hostOfSite(sites[0]);

export const loginTitleOf = (login: Login): string =>
  login.title.trim() || loginHostOf(login) || login.sites[0] || login.username;

/** Names a login within a sentence, so that it can't be taken for another of its site. */
export const loginNameOf = (login: Login): string =>
  login.username ? `${loginTitleOf(login)} (${login.username})` : loginTitleOf(login);
