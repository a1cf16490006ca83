import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { CoordinatorSource } from '../transport/source.ts';

export interface DraftingWrite {
  isDisabled: boolean;
  /** What the roster said at the time. The write shows until that changes. */
  summaryWhenWritten: boolean;
  settled: Promise<boolean>;
}

/** Shows a Bot's new drafting mode before the roster has it. */
export interface DraftingWrites {
  writes: CellView<ReadonlyMap<string, DraftingWrite>>;
  noteRoster(agentsById: ReadonlyMap<string, Pick<AgentRow, 'draftingDisabled'>>): void;
  /** Answers whether it worked. */
  setDisabled(agentId: string, mode: { isDisabled: boolean; summaryIsDisabled: boolean }): Promise<boolean>;
  reset(): void;
}

type DraftingSource = Pick<CoordinatorSource, 'setAgentDraftingDisabled'>;

export function createDraftingWrites(source: DraftingSource): DraftingWrites {
  const writes = createCell<ReadonlyMap<string, DraftingWrite>>(new Map(), { name: 'drafting-writes' });
  const drop = (goes: (agentId: string, write: DraftingWrite) => boolean) => {
    const kept = [...writes.get()].filter(([agentId, write]) => !goes(agentId, write));
    if (kept.length < writes.get().size) writes.set(new Map(kept));
  };
  return {
    writes,
    noteRoster: (agentsById) =>
      drop((id, write) => (agentsById.get(id)?.draftingDisabled ?? false) !== write.summaryWhenWritten),
    setDisabled(id, { isDisabled, summaryIsDisabled }) {
      const settled: Promise<boolean> = source.setAgentDraftingDisabled({ id, isDisabled }).then(
        () => true,
        (error: unknown) => {
          if (!(error instanceof ClientError)) captureError(error, { area: 'drafting' });
          drop((_, write) => write.settled === settled);
          return false;
        },
      );
      writes.set(
        new Map(writes.get()).set(id, { isDisabled, summaryWhenWritten: summaryIsDisabled, settled }),
      );
      return settled;
    },
    reset: () => drop(() => true),
  };
}

export function createDraftingModule({
  source,
  roster,
}: { source: DraftingSource } & Pick<RosterMembers, 'roster'>): ClientModule<{ drafting: DraftingWrites }> {
  const drafting = createDraftingWrites(source);
  const stopFollowing = roster.snapshots.subscribe(() =>
    drafting.noteRoster(roster.snapshots.get().agentsById),
  );
  return { members: { drafting }, ports: {}, lifecycle: combineLifecycles(drafting, stopFollowing) };
}
