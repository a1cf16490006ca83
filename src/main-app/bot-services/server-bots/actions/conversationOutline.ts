import {
  type ConversationMessage,
  ConversationMessage_MessageType as MessageType,
  SimulatedMsgReason,
} from '../../../../proto/duzaziru/v1/agent_shared_pb.js';

export interface OutlineRow {
  id: string;
  /** `wake`: something that the Bot had subscribed to began the turn. `sent`: it said this to the user. */
  kind: 'human' | 'wake' | 'sent' | 'assistant';
  text: string;
  turn: number;
}

const SENT_MESSAGE_SUFFIX = ':sent';

// LATER(info-pane): answer `getConversationOutline` with this.
export function buildConversationOutline(messages: readonly ConversationMessage[]): OutlineRow[] {
  let turn = -1;
  return messages.flatMap((message) => {
    const kind = kindOf(message);
    if (kind === 'human' || kind === 'wake') turn += 1;
    if (!kind || (kind !== 'wake' && message.text.trim() === '')) return [];
    return { id: message.bubbleId, kind, text: message.text, turn: Math.max(0, turn) };
  });
}

function kindOf(message: ConversationMessage): OutlineRow['kind'] | null {
  if (message.type === MessageType.HUMAN) {
    if (message.turnSteer) return null;
    if (!message.isSimulatedMsg) return 'human';
    return message.simulatedMsgReason === SimulatedMsgReason.SUBSCRIPTION ? 'wake' : null;
  }
  if (message.type !== MessageType.AI) return null;
  if (message.bubbleId.endsWith(SENT_MESSAGE_SUFFIX)) return 'sent';
  return !message.thinking && message.toolResults.length === 0 ? 'assistant' : null;
}
