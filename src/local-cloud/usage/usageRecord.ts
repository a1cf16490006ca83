import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { setTeams, teamsOf } from '../world/teams.ts';

export const DAY_MS = 86_400_000;
/** Weeks and billing cycles begin at this time of day, in UTC. */
const BEGINS_AT_MS = 9.5 * HOUR_MS;

/**
 * How an account pays for what goes beyond its plan: with credits, by an invoice afterwards, or not at all since a
 * company does. `unify` pays by invoice, and is offered one plan for all products. `seat`: a team pays, and can give
 * more. `free`: a plan without any use of Bots.
 */
export const USAGE_SHAPES = ['credits', 'on-demand', 'enterprise', 'unify', 'seat', 'free'] as const;
export type UsageShape = (typeof USAGE_SHAPES)[number];

export interface UsageRecord {
  shape: UsageShape;
  /** When one of the account's weeks began. */
  weekStartMs: number;
  /** The share of the week's allowance that is used. */
  percent: number;
  /** When a saved reset was last used. */
  resetAtMs: number | null;
  /** When each of the saved resets expires. */
  resetExpiriesMs: number[];
  onDemandCents: number;
  /** Without one, nothing may be spent beyond the plan. */
  hasPaymentMethod: boolean;
  /** The user has asked those who manage the team for a better seat. */
  hasAskedForSeat?: boolean;
}

export const usageOf = (account: CloudAccount, nowMs: number): UsageRecord =>
  account.keep<UsageRecord>('usage', () => ({
    shape: 'credits',
    // On the fifth day of the week there is something to see. It began when the account did, not at midnight.
    weekStartMs: midnightOf(nowMs) - 4 * DAY_MS + BEGINS_AT_MS,
    percent: 64.4,
    resetAtMs: null,
    resetExpiriesMs: [30, 75].map((days) => Math.round(nowMs) + days * DAY_MS),
    onDemandCents: 1280,
    hasPaymentMethod: true,
  }));

const midnightOf = (atMs: number): number => new Date(atMs).setUTCHours(0, 0, 0, 0);

export function weekOf({ weekStartMs }: UsageRecord, nowMs: number): { startMs: number; endMs: number } {
  const weeks = Math.floor((nowMs - weekStartMs) / (7 * DAY_MS));
  const startMs = weekStartMs + weeks * 7 * DAY_MS;
  return { startMs, endMs: startMs + 7 * DAY_MS };
}

export function monthOf(nowMs: number): { startMs: number; endMs: number } {
  const now = new Date(nowMs - BEGINS_AT_MS);
  const monthAt = (month: number) => Date.UTC(now.getUTCFullYear(), month) + BEGINS_AT_MS;
  return { startMs: monthAt(now.getUTCMonth()), endMs: monthAt(now.getUTCMonth() + 1) };
}

/** When the current period began. The app expects this to be unchanged when it uses a reset. */
export const periodStartOf = (usage: UsageRecord, nowMs: number): number =>
  Math.max(weekOf(usage, nowMs).startMs, usage.resetAtMs ?? 0);

/** Bills go to the user's team or to the user, and the app shows the two differently. */
export function setUsageShape(account: CloudAccount, shape: UsageShape, nowMs: number): void {
  usageOf(account, nowMs).shape = shape;
  const isEnterprise = shape === 'enterprise';
  const isOnTeam = isEnterprise || shape === 'seat';
  const { all } = teamsOf(account);
  const teams = isOnTeam && all.length === 0 ? [{ id: 40, name: 'Analytical Engines' }] : all;
  setTeams(
    account,
    teams.map((team) => ({ ...team, isEnterprise, hasBilling: isOnTeam || shape === 'credits' })),
  );
}
