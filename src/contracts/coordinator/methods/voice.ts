import {
  agentId,
  choice,
  flag,
  nonEmptyText,
  number,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { RelayRefusal } from '../../../foundation/voice-call/callAddress.ts';
import { type VoiceCallRecord, voiceCallRecord } from '../../../foundation/voice-call/callRecord.ts';
import { sessionId } from '../entryArgs.ts';
import { forPerson, inBackground, setting } from '../methodDeclaration.ts';
import type { RosterRow } from '../pageEvents.ts';

export const voiceMethods = {
  setAgentVoice: forPerson<RosterRow>({ ...setting, servedBy: 'box' }).args({
    id: agentId,
    /** Empty for the default voice. */
    voiceId: rpcOptional(text),
    voiceSpeed: rpcOptional(number),
    voiceLanguage: rpcOptional(text),
  }),
  previewVoice: forPerson().anyRecord,
  /** Keeps the record, and replaces an earlier one. The call shows in the chat once it has ended. */
  recordVoiceCall: forPerson<null>().args({ agentId, record: voiceCallRecord }),
  /**
   * Wakes a sleeping box, since the news of all Bots comes by its stream. The closing line of a call that has ended
   * wakes the Bot, and does so once.
   */
  setVoiceCallPresence: forPerson<null>({ servedBy: 'box' }).args({
    agentId,
    sessionId,
    callId: nonEmptyText,
    isLive: flag,
    closingLine: rpcOptional(text),
  }),
  getVoiceCall: forPerson<VoiceCallRecord | null>().args({ id: agentId, callId: nonEmptyText }),
  readVoiceCallSentMessages: inBackground().anyRecord,
  /** Hands the Bot a task from its call. What comes of it is told by the event `voice-call-nudge`. */
  nudgeVoiceCall: inBackground<{ relay: 'accepted' } | { relay: 'refused'; refusal: RelayRefusal }>().args({
    agentId,
    callId: nonEmptyText,
    request: text,
  }),
  /** Steps into a phone call that a Bot has placed. The backend makes those, also for Bots in the box. */
  controlOutboundCall: forPerson<{ accepted: boolean }>({ servedBy: 'backend' }).args({
    agentId,
    outboundCallId: nonEmptyText,
    control: choice('transfer', 'hang_up', 'retry_recording'),
  }),
  transcribeAudio: forPerson().anyRecord,
};
