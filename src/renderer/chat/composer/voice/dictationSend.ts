import type { DictationTake } from '../../../client/speech/recording/dictationTypes.ts';

/** What one composer remembers between its changes. */
export interface DictationSendMemory {
  lastSentTakeId: string | null;
  /** The user pressed Send in this slot while dictated text was still on its way. */
  heldSendSlotKey: string | null;
}

export interface DictationSendInput {
  take: DictationTake | null;
  slotKey: string;
  /** A take without a slot belongs to the main composer. */
  isSecondary: boolean;
  /** Blocks only for the moment: a send that is due stays due. */
  isBlocked: boolean;
  /** A marked image is waiting, and must not go out unseen. */
  isSendTakenOver: boolean;
  canSend: boolean;
  hasAttachments: boolean;
  send(): void;
  clearPendingSend(takeId: string): void;
}

/** To be run after each change of the composer. Sends a take that asked for it, at most once. */
export function deliverDictationTakeSend(memory: DictationSendMemory, input: DictationSendInput): void {
  const { take, slotKey, canSend } = input;
  if (input.isBlocked) return;
  const isUserSendDue = memory.heldSendSlotKey === slotKey;
  memory.heldSendSlotKey = null;

  const isOwnTake = take?.sourceSlotKey === slotKey || (take?.sourceSlotKey === null && !input.isSecondary);
  if (!take?.pendingSend || !isOwnTake) {
    if (isUserSendDue && canSend) input.send();
    return;
  }
  if (input.isSendTakenOver) return input.clearPendingSend(take.takeId);
  if (take.status !== 'delivered') return;

  const isMemoAtHome = take.sourceSlotKey === slotKey && !input.hasAttachments;
  if (canSend && take.takeId !== memory.lastSentTakeId && (take.intent !== 'voice-memo' || isMemoAtHome)) {
    memory.lastSentTakeId = take.takeId;
    input.send();
  }
  input.clearPendingSend(take.takeId);
}
