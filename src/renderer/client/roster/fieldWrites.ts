import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { type AgentRow, changeRow, isServerHosted } from './agentRow.ts';
import { readNewestRow } from './newestRow.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import { createValueOverrides } from './valueOverrides.ts';

/** Each shows at once. When it is refused, it is taken back and rejects with the reason. */
export interface FieldWrites {
  setAgentUnread(id: string, isUnread: boolean): Promise<void>;
  setAgentNotifyOnUpdates(id: string, isEnabled: boolean): Promise<void>;
  setAgentDraftingDisabled(id: string, isDisabled: boolean): Promise<void>;
  setBotAutoReview(id: string, autoReview: NonNullable<AgentRow['botAutoReview']>): Promise<void>;
  /** `memberIds`: the shown members with the wanted change. What another device has changed meanwhile stays. */
  setGroupMembers(id: string, memberIds: readonly string[]): Promise<void>;
}

type Field = 'hasUnread' | 'notifyOnUpdatesEnabled' | 'draftingDisabled' | 'botAutoReview' | 'memberIds';

/** For the fields of a row that have a call of their own. */
export function createFieldWrites(context: RosterContext): { writes: FieldWrites; layers: RowLayer[] } {
  const { source, desktop, scope, publish } = context;
  const layers: RowLayer[] = [];

  function writesOf<Name extends Field>(
    field: Name,
    send: (
      id: string,
      value: NonNullable<AgentRow[Name]>,
      replaced: AgentRow[Name] | undefined,
    ) => Promise<unknown>,
  ) {
    const overrides = createValueOverrides<AgentRow[Name]>();
    const turns = createKeyedTaskQueue();
    layers.push((row) => {
      if (overrides.valueOf(row.id) === undefined) return row;
      overrides.release(row.id, { value: row[field], updatedAt: context.changedAt(row.id, field) });
      const value = overrides.valueOf(row.id);
      const isMarkedRead = field === 'hasUnread' && value === false;
      return changeRow(row, { [field]: value, ...(isMarkedRead && { unreadCount: 0 }) });
    });
    return async (id: string, value: NonNullable<AgentRow[Name]>): Promise<void> => {
      const replaced = context.rowOf(id)?.[field];
      const settle = overrides.begin(id, { value, atRowUpdatedAt: context.changedAt(id, field) });
      publish();
      try {
        // In turn, so that the last press is the one that holds.
        await turns.run(id, () => (scope.aborted ? undefined : send(id, value, replaced)));
        settle('confirm');
      } catch (error) {
        settle('rollback');
        throw error;
      } finally {
        publish();
      }
    };
  }

  /** Undefined for a group that no list has. */
  async function readMembers(id: string): Promise<readonly string[] | undefined> {
    const group = await readNewestRow(context, id);
    if (group || !isServerHosted(context.rowOf(id))) return group?.memberIds;
    const team = await desktop.listOrvoBotTeamAgents();
    return team.find(({ agentId }) => agentId === id)?.memberAgentIds;
  }

  return {
    writes: {
      setAgentUnread: writesOf('hasUnread', (id, isUnread) => source.setAgentUnread({ id, isUnread })),
      setAgentNotifyOnUpdates: writesOf('notifyOnUpdatesEnabled', (id, isEnabled) =>
        source.setAgentNotifyOnUpdates({ id, isEnabled }),
      ),
      setAgentDraftingDisabled: writesOf('draftingDisabled', (id, isDisabled) =>
        source.setAgentDraftingDisabled({ id, isDisabled }),
      ),
      setBotAutoReview: writesOf('botAutoReview', (id, autoReview) =>
        desktop.setBotAutoReview({ agentId: id, autoReview }),
      ),
      setGroupMembers: writesOf('memberIds', async (id, wanted, shown = []) => {
        // The call replaces the whole list, in which another device may have changed something since.
        const [before, after] = [new Set(shown), new Set(wanted)];
        const members = new Set((await readMembers(id)) ?? shown)
          .difference(before.difference(after))
          .union(after.difference(before));
        if (scope.aborted) return;
        await source.setGroupMembers({ id, memberAgentIds: [...members] });
        if (isServerHosted(context.rowOf(id))) context.refreshServerRoster();
      }),
    },
    layers,
  };
}
