import { VAULT_LENGTHS, type VaultCredential } from '../../../../contracts/host/vault.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import {
  CARD_HOLDER_MAX_LENGTH,
  cardDigitsOf,
  type CardExpiry,
  formatExpiry,
  isCardNumber,
  parseExpiry,
} from '../../../../foundation/model/payments/paymentCard.ts';
import { readSite, hostAndPortOf } from '../logins/sites.ts';
import type { ImportRecord } from './exportFormats.ts';

export type ImportProblem =
  | 'missing-website'
  | 'invalid-website'
  | 'not-https'
  | 'missing-password'
  | 'too-long'
  | 'invalid-card-number'
  | 'invalid-expiry'
  | 'expired-card'
  | 'invalid-security-code';

export type ImportStatus =
  | { kind: 'ready' | 'duplicate' }
  | { kind: 'invalid'; problem: ImportProblem }
  | { kind: 'skipped'; reason: 'cards-off' | 'unsupported-item' };

/** What the user sees of a line. It holds no secret. */
export interface ImportPreview {
  /** 1 for the first line after the header. */
  row: number;
  kind: ImportRecord['kind'];
  primary: string;
  secondary: string;
  status: ImportStatus;
}

type ImportedLogin = ArgsOf<'putOrvoBotVaultCredential'>;
export type ImportItem =
  ({ kind: 'login' } & ImportedLogin) | { kind: 'card'; values: Readonly<Record<string, string>> };

export interface ImportLine {
  preview: ImportPreview;
  /** Null unless the line is ready. */
  item: ImportItem | null;
}

export interface ImportContext {
  cardsEnabled: boolean;
  now: Date;
  /** The keys of what the vault has, and of what came earlier in the file. */
  logins: Set<string>;
  cards: Set<string>;
}

const loginKeyOf = (site: string, username: string) => `${hostAndPortOf(site)}\n${username.trim()}`;
const cardKeyOf = (last4: string, { month, year }: CardExpiry) => `${last4} ${month}/${year}`;

/** The keys that identify a line, here and in the vault. */
export const keysOfItem = (item: ImportItem): readonly string[] => {
  if (item.kind === 'login') return item.sites.map((site) => loginKeyOf(site, item.username));
  const expiry = parseExpiry(item.values['cc_exp'] ?? '');
  return expiry ? [cardKeyOf((item.values['cc_number'] ?? '').slice(-4), expiry)] : [];
};

export const vaultKeysOf = (vault: readonly VaultCredential[]): Pick<ImportContext, 'logins' | 'cards'> => ({
  logins: new Set(
    vault
      .filter(({ card, contact }) => !card && !contact)
      .flatMap(({ sites, username }) => sites.map((site) => loginKeyOf(site, username))),
  ),
  cards: new Set(
    vault.flatMap(({ card }) =>
      card ? [cardKeyOf(card.last4, { month: card.expMonth, year: card.expYear })] : [],
    ),
  ),
});

/** Apps and the browser's own pages have addresses too, which no Bot can open. */
const isIgnoredSite = (site: string) => /^(?!https?:)[a-z][a-z\d+.-]*:(?!\d)/i.test(site);

const invalid = (problem: ImportProblem): ImportStatus => ({ kind: 'invalid', problem });

export function previewImportedLogin(
  row: number,
  record: Extract<ImportRecord, { kind: 'login' }>,
  { logins }: ImportContext,
): ImportLine {
  const { password } = record;
  const read = record.sites.filter((site) => !isIgnoredSite(site)).map(readSite);
  const sites = read.flatMap((site) => (typeof site === 'string' ? [] : [site]));
  const problem = read.find((site) => typeof site === 'string');
  const title = record.title || sites[0]?.host || '';
  const username = record.username.trim();
  const line = (status: ImportStatus, item: ImportItem | null = null): ImportLine => ({
    preview: { row, kind: 'login', primary: title || record.sites[0] || '', secondary: username, status },
    item,
  });

  if (record.sites.length === 0) return line(invalid('missing-website'));
  if (read.length === 0) return line(invalid('invalid-website'));
  if (problem) return line(invalid(problem));
  if (password === '') return line(invalid('missing-password'));
  if (
    title.length > VAULT_LENGTHS.title ||
    username.length > VAULT_LENGTHS.username ||
    password.length > VAULT_LENGTHS.password
  )
    return line(invalid('too-long'));
  const item: ImportItem = {
    kind: 'login',
    id: '',
    title,
    username,
    notes: '',
    sites: [...new Set(sites.map(({ site }) => site))],
    password,
  };
  const keys = keysOfItem(item);
  if (keys.some((key) => logins.has(key))) return line({ kind: 'duplicate' });
  for (const key of keys) logins.add(key);
  return line({ kind: 'ready' }, item);
}

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];

/** Also reads the month's English name, as in "March,2027". */
function importedExpiryOf(text: string): CardExpiry | undefined {
  const [, name = '', year] = /^([a-z]{3})[a-z]*[\s,]+(\d{4})$/i.exec(text.trim()) ?? [];
  return parseExpiry(year ? `${MONTHS.indexOf(name.toLowerCase()) + 1}/${year}` : text);
}

export function previewImportedCard(
  row: number,
  record: Extract<ImportRecord, { kind: 'card' }>,
  { cardsEnabled, cards, now }: ImportContext,
): ImportLine {
  const number = cardDigitsOf(record.number);
  const last4 = number.slice(-4);
  const expiry = importedExpiryOf(record.expiry);
  const holder = record.holderName.trim();
  const csc = record.csc.trim();
  const cc_exp = expiry ? formatExpiry(expiry) : '';
  const primary = last4.length === 4 ? `${record.brand.trim()} •••• ${last4}`.trim() : record.title;
  const secondary = [holder, cc_exp].filter(Boolean).join(' · ');
  const line = (status: ImportStatus, item: ImportItem | null = null): ImportLine => ({
    preview: { row, kind: 'card', primary, secondary, status },
    item,
  });

  if (!cardsEnabled) return line({ kind: 'skipped', reason: 'cards-off' });
  if (!isCardNumber(number)) return line(invalid('invalid-card-number'));
  if (!expiry) return line(invalid('invalid-expiry'));
  // A card holds through its month.
  if (expiry.year * 12 + expiry.month - 1 < now.getFullYear() * 12 + now.getMonth())
    return line(invalid('expired-card'));
  if (csc && !/^\d{3,4}$/.test(csc)) return line(invalid('invalid-security-code'));
  if (holder.length > CARD_HOLDER_MAX_LENGTH) return line(invalid('too-long'));
  const key = cardKeyOf(last4, expiry);
  if (cards.has(key)) return line({ kind: 'duplicate' });
  cards.add(key);
  const values = {
    cc_number: number,
    cc_exp,
    ...(csc && { cc_csc: csc }),
    ...(holder && { cc_name: holder }),
  };
  return line({ kind: 'ready' }, { kind: 'card', values });
}
