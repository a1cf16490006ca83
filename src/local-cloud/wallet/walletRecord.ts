import { randomUUID } from 'node:crypto';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';

export interface WalletChange {
  kind: 'purchase' | 'usage' | 'grant';
  /** What it adds to the balance. */
  cents: number;
  atMs: number;
  invoiceId: string;
  /** Pending until `pendingUntilMs`, and then succeeded. */
  status: 'succeeded' | 'declined' | { pendingUntilMs: number };
}

/** Buys the amount whenever less than the threshold is left. */
export interface KeptRule {
  enabled: boolean;
  thresholdCents: number;
  topUpAmountCents: number;
}

export interface WalletRecord {
  changes: WalletChange[];
  /** The backend's rule, which is the one that applies. */
  autoTopUp: KeptRule | null;
  /** The partner's own, which this app never sets. */
  partnersRule: (KeptRule & { monthlyCapCents?: number }) | null;
  hardLimit: { hardLimit: number; noUsageBasedAllowed: boolean };
}

const DAY_MS = 86_400_000;
const NO_LIMIT = { hardLimit: 1_000_000, noUsageBasedAllowed: false };

export interface WalletPlace {
  account: CloudAccount;
  teamId?: number | undefined;
}

/** The account that keeps a wallet and its cards. A team's are the same for all its members. */
export function keeperOf({ account, teamId }: WalletPlace): CloudAccount {
  const isIn = (one: CloudAccount) => teamsOf(one).all.some(({ id }) => id === teamId);
  if (teamId !== undefined && !isIn(account)) throw new Refused('forbidden', 'You are not in that team.');
  return teamId === undefined ? account : (account.allAccounts().find(isIn) ?? account);
}

export function walletOf(place: WalletPlace, nowMs: number): WalletRecord {
  const { teamId } = place;
  return keeperOf(place).keep<WalletRecord>(
    teamId === undefined ? 'wallet' : `wallet of team ${teamId}`,
    () => ({
      changes: [
        settled({ kind: 'purchase', cents: 5000, atMs: nowMs - 40 * DAY_MS }),
        settled({ kind: 'usage', cents: -4160, atMs: nowMs - 2 * DAY_MS }),
        settled({ kind: 'grant', cents: 1000, atMs: nowMs - DAY_MS }),
      ],
      autoTopUp: null,
      partnersRule: null,
      hardLimit: { ...NO_LIMIT },
    }),
  );
}

const settled = (change: Pick<WalletChange, 'kind' | 'cents' | 'atMs'>): WalletChange => ({
  ...change,
  atMs: Math.round(change.atMs),
  invoiceId: change.kind === 'purchase' ? `inv-${randomUUID().slice(0, 8)}` : '',
  status: 'succeeded',
});

export const isPending = ({ status }: WalletChange, nowMs: number): boolean =>
  typeof status === 'object' && nowMs < status.pendingUntilMs;

export const balanceOf = ({ changes }: WalletRecord, nowMs: number): number =>
  changes
    .filter((change) => change.status !== 'declined' && !isPending(change, nowMs))
    .reduce((sum, { cents }) => sum + cents, 0);

/** What was used since the month began. */
export const spentThisMonthOf = ({ changes }: WalletRecord, nowMs: number): number =>
  changes
    .filter(({ kind, atMs }) => kind === 'usage' && nowMs - atMs < 30 * DAY_MS)
    .reduce((sum, { cents }) => sum - cents, 0);

export function addPurchase(
  wallet: WalletRecord,
  { cents, nowMs, status }: { cents: number; nowMs: number; status: WalletChange['status'] },
): WalletChange {
  const change = { ...settled({ kind: 'purchase', cents, atMs: nowMs }), status };
  wallet.changes.unshift(change);
  return change;
}

export function addUse(wallet: WalletRecord, { cents, nowMs }: { cents: number; nowMs: number }): void {
  wallet.changes.unshift(settled({ kind: 'usage', cents: -cents, atMs: nowMs }));
}
