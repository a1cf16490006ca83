import { agentId, number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { RosterRow } from '../pageEvents.ts';

export const voiceMethods = {
  setAgentVoice: forPerson<RosterRow>({ servedBy: 'box' }).args({
    id: agentId,
    /** Empty for the default voice. */
    voiceId: rpcOptional(text),
    voiceSpeed: rpcOptional(number),
    voiceLanguage: rpcOptional(text),
  }),
  previewVoice: forPerson().anyRecord,
  recordVoiceCall: forPerson().anyRecord,
  setVoiceCallPresence: forPerson().anyRecord,
  getVoiceCall: forPerson().anyRecord,
  readVoiceCallSentMessages: inBackground().anyRecord,
  nudgeVoiceCall: inBackground().anyRecord,
  transcribeAudio: forPerson().anyRecord,
};
