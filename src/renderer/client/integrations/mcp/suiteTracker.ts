import type { AuthCompletion, SuiteMemberResult, SuiteOffer } from '../../../../contracts/host/connectors.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';

/** Connectors of one maker that the user has chosen to sign in to together. */
export interface SuiteSelection {
  suiteId: SuiteOffer['suiteId'];
  memberPluginIds: string[];
}

/** One sign-in to several connectors of a maker, by the account with which it began. */
export interface SuiteNote {
  serverId: string;
  accountKey: string;
  /** The connector that the user pressed. */
  tappedPluginId?: string;
  selection: SuiteSelection;
}

export type SuiteOutcome =
  | { source: 'result'; members: readonly SuiteMemberResult[] }
  /** The host told of no members, so the list of servers tells how each came out. */
  | { source: 'servers'; tappedPluginId?: string; memberPluginIds: readonly string[] };

export interface PublishedSuiteOutcome {
  id: number;
  suiteId: SuiteSelection['suiteId'];
  outcome: SuiteOutcome;
}

const MOST_KEPT = 32;

export const suiteKeyOf = ({ serverId, accountKey }: Pick<SuiteNote, 'serverId' | 'accountKey'>): string =>
  `${serverId}\n${accountKey}`;

/** Follows sign-ins to suites, and says when there is an outcome to show. */
export function createConnectorSuiteTracker() {
  const outcomeSnapshots = createCell<PublishedSuiteOutcome | null>(null, { name: 'suite-outcome' });
  const sheetHostSnapshots = createCell(false, { name: 'suite-sheet-host' });
  const connectsAloneSnapshots = createCell<ReadonlySet<string>>(new Set(), { name: 'suite-connects-alone' });
  const started = new Map<string, SuiteNote>();
  const sheets = new Set<object>();
  let pending: { note: SuiteNote; afterRead: number } | null = null;
  let lastOutcomeId = 0;
  let lastRead = 0;

  const publish = ({ selection: { suiteId } }: SuiteNote, outcome: SuiteOutcome) => {
    pending = null;
    outcomeSnapshots.set({ id: ++lastOutcomeId, suiteId, outcome });
  };
  /** A list that began to be read before the sign-in ended would show its members as they were. */
  const publishOnceListed = (note: SuiteNote) => {
    pending = { note, afterRead: lastRead };
  };
  const noteServersRead = (read: number) => {
    if (!pending || read <= pending.afterRead) return;
    const { tappedPluginId, selection } = pending.note;
    publish(pending.note, {
      source: 'servers',
      ...(tappedPluginId !== undefined && { tappedPluginId }),
      memberPluginIds: selection.memberPluginIds,
    });
  };
  const dismiss = () => {
    pending = null;
    outcomeSnapshots.set(null);
  };
  const setConnectsAlone = (key: string, connectsAlone: boolean) => {
    const others = [...connectsAloneSnapshots.get()].filter((other) => other !== key);
    connectsAloneSnapshots.set(new Set(connectsAlone ? [...others, key].slice(-MOST_KEPT) : others));
  };

  return {
    outcomeSnapshots,
    sheetHostSnapshots,
    /** Accounts whose organization didn't allow the whole suite. Their connectors are signed in to one by one. */
    connectsAloneSnapshots,
    /** An open sheet shows the outcome itself, until it gives that up. */
    claimSheetHost() {
      const sheet = {};
      sheets.add(sheet);
      sheetHostSnapshots.set(true);
      return () => {
        if (sheets.delete(sheet)) sheetHostSnapshots.set(sheets.size > 0);
      };
    },
    noteStarted(note: SuiteNote) {
      started.delete(suiteKeyOf(note));
      started.set(suiteKeyOf(note), note);
      for (const key of started.keys()) {
        if (started.size <= MOST_KEPT) break;
        started.delete(key);
      }
    },
    noteConnected(note: SuiteNote) {
      started.delete(suiteKeyOf(note));
      setConnectsAlone(suiteKeyOf(note), false);
      publishOnceListed(note);
    },
    noteCompleted(completion: AuthCompletion) {
      const key = suiteKeyOf(completion);
      const note = started.get(key);
      const isCancelled = completion.outcome === 'cancelled';
      if (!isCancelled || !note) setConnectsAlone(key, false);
      if (!note) return;
      started.delete(key);
      if (completion.outcome === 'cancelled') {
        if (completion.adminApproval && note.selection.suiteId === 'microsoft_365')
          setConnectsAlone(key, true);
      } else if (completion.suiteResult?.length) {
        publish(note, { source: 'result', members: completion.suiteResult });
      } else publishOnceListed(note);
    },
    noteServersReadStarted: () => ++lastRead,
    noteServersRead,
    /** A list that can't be read must not keep the outcome from being shown. */
    noteServersReadFailed: () => noteServersRead(lastRead),
    dismiss,
    reset() {
      started.clear();
      connectsAloneSnapshots.set(new Set());
      dismiss();
    },
  };
}
