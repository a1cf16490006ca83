import { TEAM_BOT_PANELS, TEAM_BOT_TOOL_PANELS, type TeamBotPlace } from '../../../../client/shellActions.ts';
import { agentId, choice, nonBlankText } from '../../../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../../../foundation/validate/rpcValidator.ts';
import type { Client } from '../../../../client/client.ts';
import { declareEntrypoint } from '../../../../platform/navigation/declareEntrypoint.ts';

export default declareEntrypoint<TeamBotPlace>({
  params: rpcObject({
    agentId,
    panel: choice(...TEAM_BOT_PANELS),
    pluginId: rpcOptional(nonBlankText),
    secretName: rpcOptional(nonBlankText),
    opens: rpcOptional(choice(...TEAM_BOT_TOOL_PANELS)),
  }),
  availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  viewBoundary: 'home',
});
