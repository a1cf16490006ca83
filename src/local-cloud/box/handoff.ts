import { randomUUID } from 'node:crypto';
import {
  type HandoffResolution,
  resolutionOf,
  STALE_HANDOFF,
} from '../../contracts/coordinator/foreverBox.ts';
import { OrvoBotBoxHandBackTrigger, RoomsMethods } from '../../proto/duzaziru/v1/rooms_pb.js';
import { settleCard } from '../agent-requests/settleCard.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { Conversation, Conversations } from '../conversations/conversations.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { Refused } from '../world/refused.ts';

export const handoff: Script = async (turn) => {
  const instruction = turn.rest || 'Please sign in to the supplier’s shop. I’ll go on from there.';
  const requestId = randomUUID();
  const resolution = await turn.ask({
    message: { type: 'text', content: instruction },
    entry: { boxRequestId: requestId, boxInstruction: instruction },
    reason: instruction,
    handoff: { requestId, instruction, sessionId: turn.prompt.sessionId },
    skipped: { boxResolution: 'dismissed' },
  });
  if (resolution === undefined) return;
  await turn.say(
    resolution === 'dismissed' ? 'I’ll find another way.' : 'Thank you. I have the computer again.',
  );
};

/** Moves the Bot's pointer across its screen, with a click at each stop. */
export const click: Script = async (turn) => {
  const agentId = turn.prompt.agentId;
  turn.doing({ kind: 'tool', tool: 'computer' });
  for (let stop = 1; stop <= 4; stop++)
    for (const type of ['move', 'click']) {
      await turn.wait(400);
      const action = {
        agentId,
        type,
        x: stop * 240,
        y: stop * 140,
        button: 'left',
        count: 1,
        atMs: turn.now(),
      };
      turn.account.changes.tell({ kind: 'computer-action', action });
    }
  turn.doing(null);
  await turn.say('I clicked four times.');
};

/** False when the Bot doesn't wait for this request, or no longer. */
function endHandoff(
  conversation: Conversation,
  { agentId, requestId }: { agentId: string; requestId: string | undefined },
  resolution: HandoffResolution,
): boolean {
  const awaited = conversation.account.bots.find(agentId)?.awaited;
  if (!awaited?.handoff || (requestId !== undefined && requestId !== awaited.handoff.requestId)) return false;
  const outcome = settleCard(
    { agentId, sessionId: awaited.handoff.sessionId, entryId: awaited.entryId },
    {
      isOpen: (entry) => entry.boxResolution === undefined,
      settled: () => ({ boxResolution: resolution }),
      answer: resolution,
    },
    conversation,
  );
  return outcome === 'settled';
}

export const handBackCommands = checkedCommands({
  handBackForeverBox({ id, requestId, trigger }, { conversation }) {
    if (endHandoff(conversation, { agentId: id, requestId }, resolutionOf(trigger))) return null;
    throw new Refused('conflict', 'The Bot isn’t waiting for its computer.', STALE_HANDOFF);
  },
});

export const handBackMethods = ({ conversations }: { conversations: Conversations }) =>
  backendMethods('OrvoBotService', RoomsMethods, {
    endOrvoBotBoxHandoff(request, context) {
      const resolution =
        request.trigger === OrvoBotBoxHandBackTrigger.DISMISSED ? 'dismissed' : 'handed_back';
      return { dispatched: endHandoff(conversations.of(callerOf(context)), request, resolution) };
    },
  });
