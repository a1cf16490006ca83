import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { AnswerKey, LocalAnswerKind, LocalAnswerValues } from './answerKinds.ts';
import { isAskedAgain, isSettledEntry } from './settledEntries.ts';

/**
 * What the user has answered in cards, until the transcript shows it. In memory only, except for what `keptEdits.ts`
 * stores.
 */
export interface LocalAnswersStore {
  subscribe(fn: () => void): Stop;
  /** Rises with every change, for the selectors of views. */
  revisions: CellView<number>;
  get<Kind extends LocalAnswerKind>(kind: Kind, key: AnswerKey): LocalAnswerValues[Kind] | undefined;
  listOf<Kind extends LocalAnswerKind>(kind: Kind): { key: AnswerKey; value: LocalAnswerValues[Kind] }[];
  hasBusyVirtualCard(): boolean;
  record<Kind extends LocalAnswerKind>(kind: Kind, key: AnswerKey, value: LocalAnswerValues[Kind]): void;
  /** An undefined value clears its kind. */
  recordAll(key: AnswerKey, values: Partial<LocalAnswerValues>): void;
  clear(kind: LocalAnswerKind, key: AnswerKey): void;
  /** Keeps the records for which `isKept` is true. */
  clearForAgent(agentId: string, isKept?: (entryId: string, answers: AnswerRecord) => boolean): void;
  pruneForAgent(agentId: string, entries: readonly TranscriptEntry[]): void;
  reset(): void;
}

type AnswerRecord = Partial<LocalAnswerValues>;

export function createLocalAnswersStore(): LocalAnswersStore {
  const byAgent = new Map<string, Map<string, AnswerRecord>>();
  const listeners = createListeners();
  let revision = 0;

  const notify = () => {
    revision++;
    listeners.tell();
  };
  const recordOf = ({ agentId, entryId }: AnswerKey) => byAgent.get(agentId)?.get(entryId);
  const put = ({ agentId, entryId }: AnswerKey, record: AnswerRecord) => {
    const records = byAgent.get(agentId) ?? new Map<string, AnswerRecord>();
    if (Object.keys(record).length === 0) records.delete(entryId);
    else records.set(entryId, record);
    if (records.size === 0) byAgent.delete(agentId);
    else byAgent.set(agentId, records);
  };
  const listOf: LocalAnswersStore['listOf'] = (kind) =>
    [...byAgent].flatMap(([agentId, records]) =>
      [...records].flatMap(([entryId, { [kind]: value }]) =>
        value === undefined ? [] : [{ key: { agentId, entryId }, value }],
      ),
    );

  const clear: LocalAnswersStore['clear'] = (kind, key) => {
    const { [kind]: value, ...others } = recordOf(key) ?? {};
    if (value === undefined) return;
    put(key, others);
    notify();
  };

  return {
    subscribe: listeners.add,
    revisions: { get: () => revision, subscribe: listeners.add },
    get: (kind, key) => recordOf(key)?.[kind],
    listOf,
    hasBusyVirtualCard: () => listOf('virtual-card-submit').some(({ value }) => value.kind !== 'failed'),
    record(kind, key, value) {
      put(key, { ...recordOf(key), [kind]: value });
      notify();
    },
    recordAll(key, values) {
      put(key, withoutAbsent({ ...recordOf(key), ...values }));
      notify();
    },
    clear,
    clearForAgent(agentId, isKept = () => false) {
      const cleared = [...(byAgent.get(agentId) ?? [])].filter((record) => !isKept(...record));
      for (const [entryId] of cleared) put({ agentId, entryId }, {});
      if (cleared.length > 0) notify();
    },
    pruneForAgent(agentId, entries) {
      if (!byAgent.has(agentId)) return;
      let isChanged = false;
      for (const entry of entries) {
        const key = { agentId, entryId: entry.id };
        if (isAskedAgain(entry)) clear('credential-decision', key);
        const { 'allow-rule-replaced': lasting, ...passing } = recordOf(key) ?? {};
        if (Object.keys(passing).length === 0 || !isSettledEntry(entry)) continue;
        put(key, lasting ? { 'allow-rule-replaced': lasting } : {});
        isChanged = true;
      }
      if (isChanged) notify();
    },
    reset() {
      if (byAgent.size === 0) return;
      byAgent.clear();
      notify();
    },
  };
}
