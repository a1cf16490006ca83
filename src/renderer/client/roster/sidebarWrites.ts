import { onAbort } from '../../../foundation/timing/abort.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { transportFailure } from '../transport/failures.ts';
import type { SourceCallOptions } from '../transport/source.ts';
import { isServerHosted } from './agentRow.ts';
import { createHiddenChoices, type HiddenChoices, type HiddenWish } from './hiddenChoices.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import { type ServerHiddenTracker, withHidden } from './serverHidden.ts';
import { isBackendUnreached, isNotOffered, isTransportFailure } from './writeFailures.ts';

/**
 * Each write shows at once. When it is refused, it is taken back and rejects with the reason. When nobody can be
 * reached, it stays, and is sent later.
 */
export interface SidebarWrites {
  setAgentHiddenFromSidebar(id: string, isHidden: boolean): Promise<void>;
}

export function createSidebarWrites(
  context: RosterContext,
  serverHidden: Pick<ServerHiddenTracker, 'knownAt'>,
): { writes: SidebarWrites; layer: RowLayer; resendUnsent: HiddenChoices['resendUnsent'] } {
  const { source, desktop, clock, scope, publish } = context;

  const sendHidden = async (
    id: string,
    { isHidden, isTemporal }: HiddenWish,
    options: SourceCallOptions | undefined,
  ) => {
    try {
      if (isTemporal) return await desktop.setOrvoBotAgentSidebarHidden({ agentId: id, isHidden });
    } catch (error) {
      if (isBackendUnreached(error))
        throw transportFailure('setOrvoBotAgentSidebarHidden', error.message, 'network');
      if (scope.aborted || !isNotOffered(error)) throw error;
    }
    const reply = await source.setAgentHiddenFromSidebar({ id, isHidden }, options);
    return { stateUpdatedAt: reply?.stateUpdatedAt ?? null };
  };
  const hidden = createHiddenChoices({
    send: sendHidden,
    scope,
    onChange() {
      publish();
      retries.evaluate();
    },
  });
  /**
   * A source that fails a single call goes on listing its Bots, so no new list comes that would send the choice again.
   */
  const retries = createBackoffReader({
    name: 'hidden-choices',
    clock,
    facts() {
      const { ids, isSending } = hidden.pending();
      return { isStale: ids.some(context.rowOf), isInFlight: isSending };
    },
    isOnline: () => true,
    retry: () => hidden.resendUnsent(() => true),
  });
  onAbort(scope, retries.dispose);
  const hiddenLayer: RowLayer = (row) => {
    if (hidden.choiceOf(row.id) === undefined) return row;
    const knownAt = isServerHosted(row) ? (serverHidden.knownAt(row.id) ?? 0) : row.updatedAt;
    hidden.releaseLanded(
      row.id,
      ({ choice, stateUpdatedAt }) =>
        choice === (row.isHiddenFromSidebar ?? false) ||
        (stateUpdatedAt !== null && knownAt >= stateUpdatedAt),
    );
    const isHidden = hidden.choiceOf(row.id);
    return isHidden === undefined ? row : withHidden(row, { isHidden });
  };

  return {
    writes: {
      async setAgentHiddenFromSidebar(id, isHidden) {
        const row = context.rowOf(id);
        const isTemporal = isServerHosted(row);
        try {
          await hidden.toggle(id, { isHidden, isTemporal });
          if (!isHidden && row?.viewerIsOwner === false && row.isHiddenFromSidebar)
            desktop.reportBotCreate({ action: 'shared_bot_added', agentId: id }).catch(() => {});
        } catch (error) {
          if (!isTransportFailure(error)) throw error;
          // The list that has the Bot is read until the backend answers, and its answer sends the choice again.
          if (row?.viewerIsOwner === false) context.refreshTeamAgents();
          else if (isTemporal) context.refreshServerRoster();
        }
      },
    },
    layer: hiddenLayer,
    resendUnsent: hidden.resendUnsent,
  };
}
