import type { McpListingState } from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { createKeyedTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import { withLostWriteCheck } from '../../reads/withLostWriteCheck.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import { accountKeyOf } from './connectorKeys.ts';
import { hasAccount } from './serverCommands.ts';
import { withoutRows } from './serverRows.ts';
import { type createSharepointAccess, sharepointAccessOf } from './sharepointAccess.ts';

const REMOVAL_TIMEOUT_MS = 45_000;

type Removal = ArgsOf<'removeMcpAccount'>;

/** The box didn't answer in time, so it isn't known whether the account is gone. */
export class AccountRemovalTimeoutError extends Error {
  constructor(cause: unknown) {
    super('Removing the account took too long', { cause });
    this.name = 'AccountRemovalTimeoutError';
  }
}

interface Deps {
  desktop: Pick<DesktopClient, 'removeMcpAccount' | 'getMcpState'>;
  clock: Clock;
  sharepoint: ReturnType<typeof createSharepointAccess>;
  shownServers(): McpListingState | undefined;
  /** The rows are to be shown anew. */
  onChange(): void;
}

/** Signs one account out of a server. One removal at a time for each server. */
export function createAccountRemoval({ desktop, clock, sharepoint, shownServers, onChange }: Deps) {
  const deadline = createDeadlinePolicy({
    name: 'mcp-account-removal',
    timeoutMs: REMOVAL_TIMEOUT_MS,
    clock,
  });
  const queue = createKeyedTaskQueue();
  const pending = new Set<Removal>();

  const remove = (removal: Removal, account: AbortSignal) =>
    queue.run(removal.serverId, () => {
      const write = desktop.removeMcpAccount(removal);
      // An account that the list never showed, such as one for a team's Bot, can't disappear from it either.
      if (!hasAccount(shownServers(), removal)) return write;
      return withLostWriteCheck(
        write,
        () => desktop.getMcpState(),
        (state) => !hasAccount(state, removal),
        account,
      );
    });
  const isRunByBox = (serverId: string) =>
    shownServers()?.servers.some(({ id, transport }) => id === serverId && transport === 'stdio');

  /** A sleeping box takes its time, so the row goes at once, and comes back if the removal fails. */
  async function removeFromBox(removal: Removal, account: AbortSignal) {
    pending.add(removal);
    onChange();
    try {
      return await deadline.run(() => remove(removal, account));
    } catch (error) {
      throw error instanceof DeadlineExceededError ? new AccountRemovalTimeoutError(error) : error;
    } finally {
      if (pending.delete(removal)) onChange();
    }
  }

  async function removeFromSharepoint(removal: Removal, access: 'read' | 'write', account: AbortSignal) {
    if (access === 'write') {
      sharepoint.clearWriteRejection();
      sharepoint.settleWriteSignIn();
    }
    try {
      const reply = await remove(removal, account);
      if (!account.aborted) sharepoint.patch({ [access]: false });
      return reply;
    } finally {
      if (!account.aborted) sharepoint.refreshLater();
    }
  }

  return {
    removeAccount(removal: Removal, account: AbortSignal): Promise<McpListingState> {
      if (isRunByBox(removal.serverId)) return removeFromBox(removal, account);
      const access = sharepointAccessOf(removal.serverId);
      return access ? removeFromSharepoint(removal, access, account) : remove(removal, account);
    },
    hidePending: (state: McpListingState): McpListingState =>
      pending.size === 0
        ? state
        : withoutRows(state, (row) =>
            [...pending].some(
              (removal) => removal.serverId === row.id && accountKeyOf(removal) === accountKeyOf(row),
            ),
          ),
    reset: () => pending.clear(),
  };
}
