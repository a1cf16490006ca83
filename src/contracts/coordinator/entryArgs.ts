import {
  agentId,
  sessionId as anySession,
  text,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../foundation/validate/rpcValidator.ts';

// The arguments by which a method names an entry of a transcript, and a card in it.

export const entry = { agentId, entryId: text };
export const sessionId = rpcOptional(anySession);
export const cardPosition = (label: string) => wholeNumber(label, 0, 999);
