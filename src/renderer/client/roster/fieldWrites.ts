import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { type AgentRow, changeRow, isServerHosted } from './agentRow.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import { createValueOverrides } from './valueOverrides.ts';

/** Each shows at once. When it is refused, it is taken back and rejects with the reason. */
export interface FieldWrites {
  setAgentUnread(id: string, isUnread: boolean): Promise<void>;
  setAgentNotifyOnUpdates(id: string, isEnabled: boolean): Promise<void>;
  setAgentDraftingDisabled(id: string, isDisabled: boolean): Promise<void>;
  /** The group has exactly these Bots afterwards. */
  setGroupMembers(id: string, memberIds: readonly string[]): Promise<void>;
}

type Field = 'hasUnread' | 'notifyOnUpdatesEnabled' | 'draftingDisabled' | 'memberIds';

/** For the fields of a row that have a call of their own. */
export function createFieldWrites(context: RosterContext): { writes: FieldWrites; layers: RowLayer[] } {
  const { source, scope, publish } = context;
  const layers: RowLayer[] = [];

  function writesOf<Name extends Field>(
    field: Name,
    send: (id: string, value: NonNullable<AgentRow[Name]>) => Promise<unknown>,
  ) {
    const overrides = createValueOverrides<AgentRow[Name]>();
    const turns = createKeyedTaskQueue();
    layers.push((row) => {
      if (overrides.valueOf(row.id) === undefined) return row;
      overrides.release(row.id, { value: row[field], updatedAt: row.updatedAt });
      const value = overrides.valueOf(row.id);
      const isMarkedRead = field === 'hasUnread' && value === false;
      return changeRow(row, { [field]: value, ...(isMarkedRead && { unreadCount: 0 }) });
    });
    return async (id: string, value: NonNullable<AgentRow[Name]>): Promise<void> => {
      const settle = overrides.begin(id, { value, atRowUpdatedAt: context.listedRow(id)?.updatedAt ?? 0 });
      publish();
      try {
        // In turn, so that the last press is the one that holds.
        await turns.run(id, () => (scope.aborted ? undefined : send(id, value)));
        settle('confirm');
      } catch (error) {
        settle('rollback');
        throw error;
      } finally {
        publish();
      }
    };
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
      setGroupMembers: writesOf('memberIds', async (id, memberIds) => {
        await source.setGroupMembers({ id, memberAgentIds: [...memberIds] });
        if (isServerHosted(context.rowOf(id))) context.refreshServerRoster();
      }),
    },
    layers,
  };
}
