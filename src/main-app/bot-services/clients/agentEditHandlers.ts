import { Code } from '@connectrpc/connect';
import { SERVER_REFUSED } from '../../../contracts/coordinator/serverReadReply.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { VoiceSettingsColumns } from '../../../foundation/model/bots/voiceSettings.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { FINAL_REFUSALS } from '../server-bots/actions/actionFailure.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import { createAgentEditsClient as edits } from './agentEdits.ts';
import { connectErrorDetail } from './connectErrorDetail.ts';

export interface AgentEditHandlerDeps {
  account: Pick<SignedInAccount, 'read'>;
  rosters: ServerRosters;
}

export const agentEditHandlers = ({ account, rosters }: AgentEditHandlerDeps) =>
  ({
    updateOrvoBotAgent: (change) =>
      account.read(async (access) => {
        // This may also change a teammate's Bot that lives in a box, which no roster of the server has.
        const updated = rosters.outdatedBy(edits({ access }).update(change));
        return { updatedAtMs: Number((await updated.catch(throwForPage)).updatedAtMs) };
      }),
    setOrvoBotAgentVoice: ({ agentId, ...change }) =>
      account.read(async (access) => {
        const voice = VoiceSettingsColumns.planWrite(change);
        if (VoiceSettingsColumns.writeIsEmpty(voice)) return;
        await rosters.edit(access, () => edits({ access }).setVoice(agentId, voice)).catch(throwForPage);
      }),
    setOrvoBotAgentSidebarHidden: ({ agentId, isHidden }) =>
      account.read(async (access) => ({
        stateUpdatedAt: await edits({ access })
          .setSidebarState(agentId, { hiddenFromSidebar: isHidden })
          .catch(throwForPage),
      })),
    addOrvoBotRoomPeople: ({ agentId, userIds }) =>
      account.read((access) =>
        rosters.outdatedBy(edits({ access }).addRoomPeople(agentId, userIds).catch(throwForPage)),
      ),
    removeOrvoBotRoomPeople: ({ agentId, userIds }) =>
      account.read((access) =>
        rosters.outdatedBy(edits({ access }).removeRoomPeople(agentId, userIds).catch(throwForPage)),
      ),
  }) satisfies Partial<MainEdgeHandlers>;

/** These tell a page whether to inform the user, or to try the change through the box. */
const FAILURE_CODES = [
  ['agent-manage/refused', Code.PermissionDenied],
  ['agent-rename/refused', Code.InvalidArgument],
  [SERVER_REFUSED, ...FINAL_REFUSALS],
  ['source/capability-unavailable', Code.Unimplemented],
  ['source/transport-failure', Code.Unavailable, Code.DeadlineExceeded],
] as const;

function throwForPage(error: unknown): never {
  const [code] = FAILURE_CODES.find(([, ...codes]) => isConnectError(error, ...codes)) ?? [];
  if (code === undefined) throw error;
  throw new EdgeCallFailure({ code, detail: connectErrorDetail(error) ?? 'The Bot couldn’t be changed.' });
}
