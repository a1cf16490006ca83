import type {
  AuthCompletion,
  McpAuthenticateResult,
  McpListingState,
} from '../../../../contracts/host/connectors.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { orvoServerId, SHAREPOINT_IDENTIFIERS } from '../../../../foundation/mcp/serverIds.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';

export const SHAREPOINT_WRITE_ID = orvoServerId(SHAREPOINT_IDENTIFIERS.write);
const SHAREPOINT_READ_ID = orvoServerId(SHAREPOINT_IDENTIFIERS.read);

export type SharepointAccessKind = 'read' | 'write';

export const sharepointAccessOf = (serverId: string): SharepointAccessKind | null =>
  serverId === SHAREPOINT_WRITE_ID ? 'write' : serverId === SHAREPOINT_READ_ID ? 'read' : null;

interface Deps {
  desktop: Pick<DesktopClient, 'getSharepointSignIn'>;
  clock: Clock;
  /** The rows are to be shown anew. */
  onChange(): void;
}

/**
 * The product's SharePoint connector signs in twice, to read and to write. Listings tell of one sign-in for both, so
 * what was really granted is asked for here.
 */
export function createSharepointAccess({ desktop, clock, onChange }: Deps) {
  let access: Partial<Record<SharepointAccessKind, boolean>> = {};
  let isWriteRejected = false;
  let isSigningInToWrite = false;
  let knownSinceMs = -Infinity;
  const reads = createStaleGuard();

  const patch = (change: Partial<Record<SharepointAccessKind, boolean>>) => {
    reads.invalidate();
    knownSinceMs = clock.monotonicNow();
    access = { ...access, ...change };
    onChange();
  };
  async function refresh() {
    const isStale = reads.supersede();
    const [read, write] = await Promise.all([
      desktop.getSharepointSignIn({ access: 'read' }),
      desktop.getSharepointSignIn({ access: 'write' }),
    ]);
    if (!isStale()) patch({ read: read.isSignedIn, write: write.isSignedIn });
  }
  const refreshLater = () => reportOutcome('sharepoint-access', refresh());
  const clearWriteRejection = () => {
    isWriteRejected = false;
  };
  const settleWriteSignIn = () => {
    isSigningInToWrite = false;
  };

  return {
    patch,
    refreshLater,
    clearWriteRejection,
    settleWriteSignIn,
    /** A list that began to be read after the last answer may know of a sign-in elsewhere. */
    noteServersRead({ servers }: McpListingState, startedMs: number) {
      if (startedMs > knownSinceMs && servers.some(({ id }) => sharepointAccessOf(id))) refreshLater();
    },
    async signInToWrite(authenticate: () => Promise<McpAuthenticateResult>): Promise<McpAuthenticateResult> {
      clearWriteRejection();
      const result = await authenticate();
      isSigningInToWrite = result.status === 'started';
      if (result.status === 'already-authenticated') patch({ write: true });
      return result;
    },
    noteCompleted({ serverId, outcome }: AuthCompletion) {
      const kind = sharepointAccessOf(serverId);
      if (!kind) return;
      if (kind === 'write' && isSigningInToWrite) {
        settleWriteSignIn();
        isWriteRejected = outcome === 'cancelled';
      }
      if (outcome !== 'cancelled') patch({ [kind]: true });
    },
    /** Shows a connected row as needing a sign-in if its access wasn't granted. */
    settleRows: (state: McpListingState): McpListingState => {
      const isDenied = ({ id, status }: McpListingState['servers'][number]) => {
        const kind = sharepointAccessOf(id);
        return kind !== null && status === 'connected' && access[kind] === false;
      };
      if (!state.servers.some(isDenied)) return state;
      const statusDetail = {
        kind: 'authentication_required' as const,
        ...(isWriteRejected && { reason: 'write_rejected' }),
      };
      return {
        ...state,
        servers: state.servers.map((row) =>
          isDenied(row) ? { ...row, status: 'needsAuth', statusDetail } : row,
        ),
      };
    },
    reset() {
      reads.invalidate();
      access = {};
      knownSinceMs = -Infinity;
      clearWriteRejection();
      settleWriteSignIn();
    },
  };
}
