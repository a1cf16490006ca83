import type { McpAuthenticateResult, McpListingState } from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { DeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import { rowOfAccount } from './connectorKeys.ts';
import type { SignInRequest } from './mcpStore.ts';
import { SHAREPOINT_WRITE_ID, type createSharepointAccess } from './sharepointAccess.ts';

interface Deps {
  desktop: Pick<DesktopClient, 'authenticateMcpServer'>;
  deadline: DeadlinePolicy;
  sharepoint: ReturnType<typeof createSharepointAccess>;
  shownServers(): McpListingState | undefined;
}

/** A conversation says nothing without its Bot. */
function authenticateArgs(request: SignInRequest): ArgsOf<'authenticateMcpServer'> {
  const { orvoBotAgentId, orvoBotSessionId, ...others } = request;
  return {
    ...others,
    ...(orvoBotAgentId && { orvoBotAgentId, ...(orvoBotSessionId && { orvoBotSessionId }) }),
  };
}

export function createAuthenticate({ desktop, deadline, sharepoint, shownServers }: Deps) {
  /** Accounts whose token counts as valid, though their server refuses it. */
  const needForce = new Set<string>();
  /** Where the user still has to allow a server that they are signed in to, its page asks for that. */
  const needsPage = ({ serverId, accountKey }: SignInRequest) => {
    const status = rowOfAccount(shownServers(), serverId, accountKey)?.status;
    return status === 'needsAuth' || status === 'needsGrant';
  };

  async function authenticate(request: SignInRequest): Promise<McpAuthenticateResult> {
    const { forceReauth, ...plain } = authenticateArgs(request);
    const key = `${request.serverId}\n${request.accountKey}`;
    const ask = () => deadline.run(() => desktop.authenticateMcpServer(plain));
    const force = () => deadline.run(() => desktop.authenticateMcpServer({ ...plain, forceReauth: true }));

    const isForced = forceReauth === true || (forceReauth !== false && needForce.has(key));
    if (isForced && request.serverId === SHAREPOINT_WRITE_ID) return sharepoint.signInToWrite(force);
    if (isForced) return force();
    const result = await ask();
    const isStuck = result.status === 'already-authenticated' && !result.signedInNow && needsPage(request);
    if (!isStuck || forceReauth === false) return result;
    needForce.add(key);
    return force();
  }
  return {
    authenticate,
    noteSignedIn: (serverId: string, accountKey: string) => needForce.delete(`${serverId}\n${accountKey}`),
    reset: () => needForce.clear(),
  };
}
