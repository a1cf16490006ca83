import type { Texts } from '../../../../foundation/messages/texts.ts';
import {
  ORVO_BOT_SECRET_VALUE_MAX_KIB,
  ORVO_BOT_SECRET_VALUE_MIN_LENGTH,
  orvoBotSecretValueProblem,
} from '../../../../foundation/model/bots/botSecretRules.ts';
import type { CardSecretOutcome } from '../../../../foundation/model/bots/cardSecretOutcome.ts';
import { text } from '../messages.ts';
import type { SecretRow } from './secretRows.ts';

export interface SecretWrites {
  carryOverSecrets(names: string[]): Promise<CardSecretOutcome[]>;
  putSecret(secret: { name: string; value: string; description: string }): Promise<unknown>;
  report(error: unknown): void;
}

/** Copies those that the user has, and writes those that were typed. */
export async function applySecrets(
  ticked: readonly SecretRow[],
  values: ReadonlyMap<string, string>,
  writes: SecretWrites,
): Promise<CardSecretOutcome[]> {
  const carried = ticked.filter(({ needsValue }) => !needsValue).map(({ name }) => name);
  const outcomes = carried.length > 0 ? [...(await writes.carryOverSecrets(carried))] : [];
  const put = async ({ name, reason = '' }: SecretRow): Promise<CardSecretOutcome['outcome']> => {
    const value = values.get(name) ?? '';
    if (orvoBotSecretValueProblem(value)) return 'invalid-value';
    try {
      await writes.putSecret({ name, value, description: reason });
      return 'copied';
    } catch (error) {
      writes.report(error);
      return 'failed';
    }
  };
  for (const row of ticked) if (row.needsValue) outcomes.push({ name: row.name, outcome: await put(row) });
  return outcomes;
}

const FAILURES = {
  'box-unreachable': text.boxUnreachable,
  'invalid-value': text.invalidValue,
  failed: text.copyFailed,
  'needs-update': text.needsUpdate,
  missing: text.notCopied,
  'invalid-name': text.notCopied,
};

export const secretFailureLinesOf = ({ say }: Texts, outcomes: readonly CardSecretOutcome[]): string[] =>
  outcomes.flatMap(({ name, outcome }) =>
    outcome === 'copied'
      ? []
      : say(FAILURES[outcome], { name, ORVO_BOT_SECRET_VALUE_MIN_LENGTH, ORVO_BOT_SECRET_VALUE_MAX_KIB }),
  );
