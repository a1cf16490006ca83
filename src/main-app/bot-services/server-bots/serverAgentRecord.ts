import { Code, ConnectError } from '@connectrpc/connect';
import { VoiceSettingsColumns } from '../../../foundation/model/bots/voiceSettings.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import type { OrvoBotAgent } from '../../../proto/duzaziru/v1/agents_pb.js';
import type { OrvoBotSlackConnection } from '../../../proto/duzaziru/v1/slack_app_pb.js';
import type { ServerAgent } from '../../../contracts/host/serverRoster.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { groupMemberIdsOf, type PhotoReference, profileOf, teamFactsOf } from '../clients/agentFacts.ts';

/** Marks the Bot that speaks for the user in a group chat on their phone. */
const MESSAGING_GROUP_ROLE = 'messaging_group';

/** The roster's row of a Bot that runs on the server. */
export const toServerAgentRecord = (
  agent: OrvoBotAgent,
  { slack, photoOf }: { slack?: OrvoBotSlackConnection | undefined; photoOf: PhotoReference },
): ServerAgent => {
  if (agent.harness !== 'temporal')
    throw new ConnectError('The server returned a non-Temporal agent', Code.DataLoss);
  const id = parseAgentId(agent.agentId);
  if (id === null) throw new ConnectError('The server returned a malformed agent id', Code.DataLoss);
  const memberIds = groupMemberIdsOf(agent);
  return {
    id,
    ...profileOf(agent, photoOf),
    avatarDataUrl: null,
    createdAt: Number(agent.createdAtMs),
    updatedAt: Number(agent.updatedAtMs),
    path: '',
    isActive: false,
    isRunning: false,
    isRunningTurn: false,
    isComposingMessage: false,
    hasUnread: false,
    lastEntry: null,
    lastMessageId: null,
    awaitingUserResponse: null,
    origin: 'user',
    harness: 'temporal',
    isGroup: memberIds !== undefined,
    ...(agent.role === MESSAGING_GROUP_ROLE && { isMessagingGroupBot: true }),
    memberIds: memberIds ?? [],
    ...VoiceSettingsColumns.dbFromWire(agent),
    ...withoutAbsent({
      draftingDisabled: agent.draftingDisabled,
      suggestions:
        agent.suggestions.length > 0
          ? agent.suggestions.map((suggestion) => ({
              id: suggestion.id,
              icon: suggestion.icon,
              title: suggestion.title,
              detail: suggestion.detail,
              prompt: suggestion.prompt,
            }))
          : undefined,
    }),
    ...teamFactsOf(agent, { slack, photoOf }),
  };
};
