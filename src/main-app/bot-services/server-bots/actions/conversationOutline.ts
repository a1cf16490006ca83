import type { OutlineRow } from '../../../../contracts/coordinator/methods/transcripts.ts';
import { addressesInText } from '../../../../foundation/model/links/addressesInText.ts';
import {
  type ConversationMessage,
  ConversationMessage_MessageType as MessageType,
  SimulatedMsgReason,
} from '../../../../proto/duzaziru/v1/agent_shared_pb.js';

const SENT_MESSAGE_SUFFIX = ':sent';

/** Only a cloud agent's conversation comes from the backend in this form. */
export function buildConversationOutline(messages: readonly ConversationMessage[]): OutlineRow[] {
  let turn = -1;
  return messages.flatMap((message) => {
    const kind = kindOf(message);
    if (kind === 'human' || kind === 'wake') turn += 1;
    if (!kind || (kind !== 'wake' && message.text.trim() === '')) return [];
    return {
      id: message.bubbleId,
      kind,
      text: message.text,
      turn: Math.max(0, turn),
      ...(kind === 'human' && message.submitter && { submitter: message.submitter }),
      ...(kind === 'wake' && { wake: wakeOf(message.text) }),
    };
  });
}

const WAKE_SOURCES = [
  [/(^|\.)slack\.com$/, 'slack'],
  [/(^|\.)github\.com$/, 'github'],
  [/(^|\.)linear\.app$/, 'linear'],
  [/(^|\.)stellun\./, 'stellun'],
] as const;

/** The first link in the text that woke a run tells what woke it. */
function wakeOf(text: string): NonNullable<OutlineRow['wake']> {
  const url = URL.parse(addressesInText(text)[0] ?? '');
  const source = url && WAKE_SOURCES.find(([host]) => host.test(url.hostname))?.[1];
  return url ? { source: source ?? 'unknown', url: url.href } : { source: 'unknown' };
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
