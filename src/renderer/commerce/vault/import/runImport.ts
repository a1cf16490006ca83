import {
  ORVO_BOT_VAULT_REFUSED,
  VAULT_LOGINS_A_BATCH,
  type VaultCredential,
} from '../../../../contracts/host/vault.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import type { VaultStore } from '../../../client/vault/vault.ts';
import { type ImportItem, type ImportLine, keysOfItem, vaultKeysOf } from './previewItems.ts';

/** What became of one line. */
export type LineOutcome =
  { kind: 'imported' | 'duplicate' | 'vault-full' } | { kind: 'refused'; message: string };

export interface ImportRun {
  lines: readonly ImportLine[];
  vault: Pick<VaultStore['importing'], 'createLogins' | 'createCard'>;
  /** Reads the vault anew. Undefined when that fails. */
  readVault(): Promise<readonly VaultCredential[] | undefined>;
  /** Ends the import between two calls. */
  signal: AbortSignal;
  onProgress(done: number): void;
}

type LoginLine = ImportLine & { item: Extract<ImportItem, { kind: 'login' }> };
type CardLine = ImportLine & { item: Extract<ImportItem, { kind: 'card' }> };

/** Saves the lines that are ready. A line without an outcome wasn't saved. */
export async function runImport({
  lines,
  vault,
  readVault,
  signal,
  onProgress,
}: ImportRun): Promise<ReadonlyMap<ImportLine, LineOutcome>> {
  const outcomes = new Map<ImportLine, LineOutcome>();
  let asked: readonly ImportLine[] = [];
  const settle = (line: ImportLine, outcome: LineOutcome) => {
    outcomes.set(line, outcome);
    onProgress(outcomes.size);
  };
  /** The lines that are in the vault by now. */
  async function savedOf(some: readonly ImportLine[]): Promise<readonly ImportLine[] | undefined> {
    const known = await readVault();
    const keys = known && vaultKeysOf(known);
    return (
      keys &&
      some.filter(
        ({ item }) => item && keysOfItem(item).some((key) => keys.logins.has(key) || keys.cards.has(key)),
      )
    );
  }

  // The preview may have stood open while another window imported the same file.
  const before = await savedOf(lines);
  if (!before) return outcomes;
  for (const line of before) settle(line, { kind: 'duplicate' });
  const left = lines.filter((line) => !outcomes.has(line));
  const logins = left.filter((line): line is LoginLine => line.item?.kind === 'login');
  const cards = left.filter((line): line is CardLine => line.item?.kind === 'card');

  try {
    for (let at = 0, isFull = false; at < logins.length; at += VAULT_LOGINS_A_BATCH) {
      const batch = logins.slice(at, at + VAULT_LOGINS_A_BATCH);
      if (signal.aborted) return outcomes;
      if (isFull) {
        for (const line of batch) settle(line, { kind: 'vault-full' });
        continue;
      }
      asked = batch;
      const answers = await vault.createLogins(
        batch.map(({ item: { title, username, notes, sites, password } }) => ({
          title,
          username,
          notes,
          sites,
          password,
        })),
      );
      for (const [place, line] of batch.entries()) {
        const answer = answers[place];
        if (answer?.kind === 'refused') settle(line, answer);
        else if (answer) settle(line, { kind: answer.kind === 'imported' ? 'imported' : 'vault-full' });
      }
      isFull = answers.every(({ kind }) => kind === 'vault_full');
    }
    for (const line of cards) {
      if (signal.aborted) return outcomes;
      asked = [line];
      settle(line, await cardOutcomeOf(vault.createCard(line.item.values)));
    }
  } catch {
    // The answer was lost. What the last call has saved is in the vault by now.
    const saved = signal.aborted ? [] : await savedOf(asked);
    for (const line of saved ?? []) settle(line, { kind: 'imported' });
  }
  return outcomes;
}

const cardOutcomeOf = (call: Promise<unknown>): Promise<LineOutcome> =>
  call.then(
    () => ({ kind: 'imported' }),
    (error: unknown) => {
      if (!(error instanceof ClientError) || error.failure.code !== ORVO_BOT_VAULT_REFUSED) throw error;
      return { kind: 'refused', message: error.failure.display?.detail ?? '' };
    },
  );
