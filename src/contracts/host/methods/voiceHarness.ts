import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  agentId,
  anyValue,
  choice,
  flag,
  nonBlankText,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcArray, rpcNullable, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type {
  VoiceCallMintOutcome,
  VoiceCallSessionPlan,
  VoiceCallToolOutcome,
} from '../../../foundation/voice-call/sessionPlan.ts';

/** Who answers a call: the backend, or the program that the Bot runs in. */
const voiceDial = rpcVariants('kind', {
  backend: {},
  package: { loop: choice('box', 'temporal'), hasOverheard: flag },
});

const callerName = payloadNamed('caller name: string, null, or absent', rpcNullable(text));

export const voiceHarnessMethods = {
  /** For the account whose call it is, and for no other. */
  mintVoiceCallCredential: rpcMethod<VoiceCallMintOutcome>().args({ accountSlot: nonBlankText }),
  /**
   * Called when a call goes live, and when it has ended or failed. A live call lets its page reach the speech service,
   * and keeps the box awake.
   */
  noteVoiceCall: rpcMethod().args({ callId: text, isLive: flag }),
  voiceCallHarnessSession: rpcMethod<VoiceCallSessionPlan>().args({
    accountSlot: nonBlankText,
    dial: voiceDial,
    args: rpcObject({
      agentId,
      agentName: text,
      userName: rpcOptional(callerName),
      description: rpcOptional(text),
      spokenLanguage: rpcOptional(text),
      hasSpeedSetting: rpcOptional(flag),
    }),
    /** Names of the Bots to which the caller can be put through. */
    bots: rpcArray(text),
  }),
  /** What was said on a call mustn't reach the same Bot in the name of the next account. */
  voiceCallHarnessTool: rpcMethod<VoiceCallToolOutcome>().args({
    accountSlot: nonBlankText,
    dial: voiceDial,
    invocation: rpcObject({
      agentId,
      callId: text,
      name: text,
      input: anyValue,
      /** How the conversation stands at that moment. */
      line: rpcObject({
        theyJustTalked: flag,
        newsOwed: flag,
        receiptOwed: flag,
        alreadySpokeThisTurn: flag,
      }),
    }),
  }),
};
