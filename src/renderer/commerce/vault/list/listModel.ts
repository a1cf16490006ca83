import type { PaymentMethod } from '../../../../contracts/host/methods/vault.ts';
import type { VaultCard, VaultContact, VaultCredential } from '../../../../contracts/host/vault.ts';
import { foldText } from '../../../../foundation/searchWords.ts';
import { brandNameOf } from '../cards/cardTitle.ts';
import { loginHostOf, loginTitleOf } from '../logins/loginDisplay.ts';
import { hostOfSite } from '../logins/sites.ts';
import { addressLineOf } from '../parts/addressFields.ts';

export const VAULT_KINDS = ['login', 'card', 'contact'] as const;
export type VaultKind = (typeof VAULT_KINDS)[number];
export const VAULT_TABS = ['all', ...VAULT_KINDS] as const;
export type VaultTab = (typeof VAULT_TABS)[number];

export interface Wallet {
  wallet: Exclude<PaymentMethod['kind'], 'vault_card'>;
  /** A name that isn't translated. */
  name: string;
  pluginId: string;
}

export type RowSubtitle =
  | { kind: 'text'; text: string }
  /** What the user has written for their Bots. */
  | { kind: 'note'; text: string }
  | { kind: 'card'; extra?: string | undefined; brand?: string | undefined; last4: string };

export type VaultRow = { id: string; kind: VaultKind; title: string; subtitle?: RowSubtitle | undefined } & (
  | { credential: VaultCredential; wallet?: undefined }
  | { wallet: Wallet; credential?: undefined }
);

/** A row, and the other texts by which a search finds it, each with the subtitle that then shows why. */
export interface VaultEntry {
  row: VaultRow;
  extras: (readonly [text: string, subtitle: RowSubtitle])[];
}

export interface VaultListOptions {
  query: string;
  tab: VaultTab;
  /** The language of the user interface. */
  locale: string;
  wallets?: readonly Wallet[];
  cardLabel: string;
  orvoBotEmailTitle: string;
}

export type VaultCounts = Record<VaultTab, number>;

const textOf = (text: string): RowSubtitle => ({ kind: 'text', text });

const filled = (texts: readonly string[]) => texts.map((text) => text.trim()).filter((text) => text !== '');

const notesOf = ({ notes }: VaultCredential): VaultEntry['extras'] =>
  filled([notes]).map((text) => [text, { kind: 'note', text }]);

function loginRowOf(credential: VaultCredential, { orvoBotEmailTitle }: VaultListOptions): VaultEntry {
  const { id, username, sites, managedBy } = credential;
  const title = managedBy === 'orvo-bot-email' ? orvoBotEmailTitle : loginTitleOf(credential);
  const subtitle = username.trim() || loginHostOf(credential);
  const hosts = sites.map((site) => hostOfSite(site) ?? site);
  return {
    row: {
      id,
      kind: 'login',
      credential,
      title,
      subtitle: subtitle && subtitle !== title ? textOf(subtitle) : undefined,
    },
    extras: [...filled(hosts).map((host) => [host, textOf(host)] as const), ...notesOf(credential)],
  };
}

function cardRowOf(
  credential: VaultCredential,
  card: VaultCard,
  { cardLabel }: VaultListOptions,
): VaultEntry {
  const [nickname] = filled([card.nickname]);
  const brand = brandNameOf(card.brand);
  const subtitle = {
    kind: 'card',
    extra: card.holderName.trim() || undefined,
    brand: (nickname && brand) || undefined,
    last4: card.last4,
  } as const;
  return {
    row: { id: credential.id, kind: 'card', credential, title: nickname ?? (brand || cardLabel), subtitle },
    extras: notesOf(credential),
  };
}

function contactRowOf(credential: VaultCredential, contact: VaultContact): VaultEntry {
  const address = addressLineOf(contact);
  const { name, email, phone } = contact;
  const title = filled([credential.title, name, email, phone, address])[0] ?? '';
  const subtitle = filled([name, email, phone]).find((text) => text !== title);
  return {
    row: {
      id: credential.id,
      kind: 'contact',
      credential,
      title,
      subtitle: subtitle === undefined ? undefined : textOf(subtitle),
    },
    extras: [
      ...filled([name, email, phone, address])
        .filter((text) => text !== title && text !== subtitle)
        .map((text) => [text, textOf(text)] as const),
      ...notesOf(credential),
    ],
  };
}

function entryOf(credential: VaultCredential, options: VaultListOptions): VaultEntry {
  const { card, contact } = credential;
  if (card) return cardRowOf(credential, card, options);
  return contact ? contactRowOf(credential, contact) : loginRowOf(credential, options);
}

const shownTextsOf = ({ title, subtitle }: VaultRow): string[] => {
  if (subtitle?.kind !== 'card') return [title, subtitle?.text ?? ''];
  return [title, subtitle.extra ?? '', subtitle.brand ?? '', subtitle.last4];
};

/** The rows that a search finds, and how many there are of each kind, whatever the tab. */
export function vaultListModelOf(
  credentials: readonly VaultCredential[],
  options: VaultListOptions,
): { rows: VaultRow[]; counts: VaultCounts } {
  const { tab, wallets = [] } = options;
  const locale = options.locale || 'en';
  const query = foldText(options.query.trim(), locale);
  const isMatch = (text: string) => foldText(text, locale).includes(query);
  const { compare } = new Intl.Collator(locale, { numeric: true });

  const found = [
    ...credentials.map((credential) => entryOf(credential, options)),
    ...wallets.map(
      (wallet): VaultEntry => ({
        row: { id: wallet.wallet, kind: 'card', title: wallet.name, wallet },
        extras: [],
      }),
    ),
  ].flatMap(({ row, extras }): VaultRow[] => {
    if (shownTextsOf(row).some(isMatch)) return [row];
    const extra = extras.find(([text]) => isMatch(text));
    return extra ? [{ ...row, subtitle: extra[1] }] : [];
  });
  const sorted = found.sort((a, b) => compare(a.title, b.title) || compare(a.id, b.id));
  const ofKind = (kind: VaultKind) => sorted.filter((row) => row.kind === kind);
  const counts = {
    all: sorted.length,
    login: ofKind('login').length,
    card: ofKind('card').length,
    contact: ofKind('contact').length,
  };
  if (tab !== 'all') return { rows: ofKind(tab), counts };
  return { rows: query === '' ? sorted : VAULT_KINDS.flatMap(ofKind), counts };
}
