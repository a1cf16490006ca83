import { agentId, number, text } from '../../../foundation/validate/namedValidators.ts';
import {
  rpcArray,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcUnion,
} from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { RosterRow } from '../pageEvents.ts';
import { agentReply, creation } from './roster.ts';

export const groupMethods = {
  createGroup: forPerson<{ agent: RosterRow }>(creation).args({
    name: text,
    description: rpcOptional(text),
    memberAgentIds: rpcArray(agentId),
    humanMemberUserIds: rpcOptional(rpcArray(number)),
    creationRoute: rpcOptional(
      rpcUnion(
        rpcObject({ kind: rpcLiteral('box') }),
        rpcObject({ kind: rpcLiteral('temporal'), scope: text }),
      ),
    ),
    clientNonce: rpcOptional(text),
  }),
  setGroupMembers: forPerson<RosterRow>({ reply: agentReply }).args({
    id: agentId,
    memberAgentIds: rpcArray(agentId),
    requesterAgentId: rpcOptional(agentId),
  }),
  /** The given names were made from the members, not chosen by the user. */
  clearGeneratedRoomNameStamps: inBackground<null>().args({
    rooms: rpcArray(rpcObject({ id: agentId, generatedName: text })),
  }),
};
