import type { ParsedDurableFile } from '../durable/durableFile.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { isTambLocalToolAction, type LocalToolAction, localToolActionStanding } from './actions.ts';
import { parseGrantLine, parseGrantRecipient } from './sendTargets.ts';

const TAMB_LOCAL_STANDING_GRANT_FILE_VERSION = 1;

/** An account's action, for every recipient or for one. */
export type StandingGrantQuery = { accountScope: string; action: LocalToolAction } & (
  | { scope: 'action' }
  | { scope: 'subject'; recipient: string }
);

export type StandingGrant = StandingGrantQuery & { recipientName?: string; grantedAtMs: number };

/** Never edited. An operation that changes nothing answers with the same set. */
export interface StandingGrantSet {
  byKey: ReadonlyMap<string, StandingGrant>;
}

export const standingGrantKeyOf = (grant: StandingGrantQuery): string =>
  JSON.stringify([
    grant.scope,
    grant.accountScope,
    grant.action,
    grant.scope === 'subject' ? grant.recipient : null,
  ]);

function parseStandingGrantRecord(value: unknown): StandingGrant | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { scope, action, accountScope, grantedAtMs } = value;
  if (!isTambLocalToolAction(action) || localToolActionStanding(action) !== 'subject') return undefined;
  if (typeof accountScope !== 'string' || accountScope === '') return undefined;
  if (typeof grantedAtMs !== 'number' || !Number.isSafeInteger(grantedAtMs) || grantedAtMs < 0)
    return undefined;
  if (scope === 'action') return { scope, action, accountScope, grantedAtMs };
  const recipient = parseGrantRecipient(value.recipient);
  if (scope !== 'subject' || recipient === null) return undefined;
  const recipientName = parseGrantLine(value.recipientName);
  return { scope, action, recipient, ...(recipientName && { recipientName }), accountScope, grantedAtMs };
}

export const emptyLocalStandingGrantSet = (): StandingGrantSet => ({ byKey: new Map() });

export const hasStandingGrant = ({ byKey }: StandingGrantSet, query: StandingGrantQuery): boolean =>
  byKey.has(standingGrantKeyOf(query));

export const addStandingGrant = (set: StandingGrantSet, grant: StandingGrant): StandingGrantSet =>
  hasStandingGrant(set, grant) ? set : { byKey: new Map(set.byKey).set(standingGrantKeyOf(grant), grant) };

export function removeStandingGrants(
  set: StandingGrantSet,
  goes: (grant: StandingGrant) => boolean,
): StandingGrantSet {
  const kept = [...set.byKey].filter(([, grant]) => !goes(grant));
  return kept.length === set.byKey.size ? set : { byKey: new Map(kept) };
}

export const removeStandingGrantsForAction = (
  set: StandingGrantSet,
  action: LocalToolAction,
): StandingGrantSet => removeStandingGrants(set, (grant) => grant.action === action);

export function parseLocalStandingGrantFile(text: string): ParsedDurableFile<StandingGrantSet> {
  const file: unknown = JSON.parse(text);
  if (!isUnknownRecord(file)) throw new Error('standing grants file is not a record');
  const { version, grants } = file;
  if (typeof version !== 'number') throw new Error('standing grants file version is not a number');
  if (version !== TAMB_LOCAL_STANDING_GRANT_FILE_VERSION) return { kind: 'unsupported-version', version };
  if (!Array.isArray(grants)) throw new Error('standing grants file grants is not an array');
  const valid = grants.flatMap((grant) => parseStandingGrantRecord(grant) ?? []);
  return { kind: 'ok', value: { byKey: new Map(valid.map((grant) => [standingGrantKeyOf(grant), grant])) } };
}

export const serializeLocalStandingGrantFile = ({ byKey }: StandingGrantSet): string =>
  JSON.stringify({ version: TAMB_LOCAL_STANDING_GRANT_FILE_VERSION, grants: [...byKey.values()] });
