import { create, fromJson, type JsonObject, type JsonValue, toJson } from '@bufbuild/protobuf';
import { ValueSchema } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError } from '@connectrpc/connect';
import { INCLUDED_USAGE_OF_BOTS, rateLimitReasons } from '../../contracts/host/usageLimitWire.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { VoiceCallRelayRefusal } from '../../foundation/voice-call/callAddress.ts';
import { voiceCallRecord } from '../../foundation/voice-call/callRecord.ts';
import {
  callTools,
  VOICE_CALL_NUDGE_MAIN_TOOL,
  VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
} from '../../foundation/voice-call/callTools.ts';
import { callSearch } from '../../foundation/voice-call/conversationSearch.ts';
import { UNDER_WAY_RECEIPT } from '../../foundation/voice-call/handoffSeeds.ts';
import { VoiceCallRequest } from '../../foundation/voice-call/taskRequest.ts';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';
import {
  VoiceCallHarnessToolOutcomeKind as Outcome,
  VoiceCallsMethods,
} from '../../proto/duzaziru/v1/voice_calls_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { VoiceCalls } from './calls.ts';
import { searchForCall } from './callSearch.ts';
import type { OutboundCalls } from './outboundCalls.ts';

const MODEL = 'tamb-voice-scripted';
const DAY_MS = 24 * 60 * 60_000;

function usageSpent(nowMs: number): ConnectError {
  const error = new ConnectError('This week’s usage is spent.', Code.ResourceExhausted);
  const additionalInfo = {
    rateLimitReason: rateLimitReasons[0],
    usageLimitType: INCLUDED_USAGE_OF_BOTS,
    nextResetAt: new Date(nowMs + 3 * DAY_MS).toISOString(),
  };
  const value = create(ErrorDetailsSchema, {
    error: ErrorDetails_Error.RATE_LIMITED,
    details: { title: 'You’ve reached your usage limit', additionalInfo },
  });
  error.details.push({ desc: ErrorDetailsSchema, value });
  return error;
}

const searchInput = rpcObject(callSearch);

/** What the model's tools answer on the backend's side. */
function answerTool(
  account: CloudAccount,
  calls: VoiceCalls,
  { agentId, callId, name, input }: { agentId: string; callId: string; name: string; input: unknown },
): { kind: Outcome; output: JsonValue } {
  const given = isUnknownRecord(input) ? input : {};
  if (name === VOICE_CALL_NUDGE_MAIN_TOOL) {
    const task = VoiceCallRequest.parse(given.request);
    if (task.status === 'rejected') return { kind: Outcome.INVALID_INPUT, output: { error: task.error } };
    const refusal = calls.handTask(account, { agentId, callId, request: task.request });
    const output: JsonValue = refusal
      ? { relay: 'refused', spoken: VoiceCallRelayRefusal.reply(refusal) }
      : { relay: 'accepted' };
    return { kind: Outcome.SERVED, output };
  }
  if (name === VOICE_CALL_SEARCH_CONVERSATIONS_TOOL) {
    const search = searchInput.check({ scope: 'everything', ...given }, []);
    if (!search.ok)
      return { kind: Outcome.INVALID_INPUT, output: { error: `invalid arguments for ${name}` } };
    return { kind: Outcome.SERVED, output: { ...searchForCall(account, calls, agentId, search.value) } };
  }
  return { kind: Outcome.UNKNOWN_TOOL, output: { error: `There is no tool ${name}.` } };
}

export const voiceCallMethods = (
  { clock, speech, speechUrl, habits }: CloudParts,
  calls: VoiceCalls,
  outbound: OutboundCalls,
) =>
  backendMethods('OrvoBotService', VoiceCallsMethods, {
    mintTambVoiceCallSecret(_, context) {
      const account = callerOf(context);
      if (habits.voice?.isUsageSpent) throw usageSpent(clock.now());
      const { clientSecret, expiresAtMs } = speech.admit(account);
      return {
        clientSecret,
        expiresAtUnixSeconds: BigInt(Math.floor(expiresAtMs / 1000)),
        model: MODEL,
        websocketUrl: `${speechUrl().replace(/^http/, 'ws')}/line`,
      };
    },
    voiceCallHarnessSession: ({ agentId, agentName, userName }, context) => {
      callerOf(context).bots.require(agentId);
      return {
        instructions: `## This call\nYour name: ${agentName}\nTheir first name: ${userName ?? ''}`,
        tools: callTools.map((tool) => ({ ...tool, parameters: tool.parameters as JsonObject })),
        hasOverheard: true,
        greeting: {
          direction: 'Say hello in one short sentence.',
          withLandedWork: 'Say hello, and tell at once what has come of your work.',
        },
        receipt: { output: { receipt: UNDER_WAY_RECEIPT }, instructions: 'Say that you are on it.' },
      };
    },
    voiceCallHarnessTool({ agentId, callId, name, input }, context) {
      const given = input && toJson(ValueSchema, input);
      const { kind, output } = answerTool(callerOf(context), calls, { agentId, callId, name, input: given });
      return { kind, output: fromJson(ValueSchema, output) };
    },
    recordOrvoBotVoiceCall({ agentId, record }, context) {
      const read = voiceCallRecord.check(record, []);
      if (!read.ok)
        throw new Refused('invalid', `The record's ${read.path.join('.')} must be ${read.expected}.`);
      calls.record(callerOf(context), { ...read.value, agentId });
      return {};
    },
    getOrvoBotVoiceCall({ agentId, callId }, context) {
      const record = calls.read(callerOf(context), callId);
      if (!record || record.agentId !== parseAgentId(agentId)) return {};
      return { record: { ...record } };
    },
    hangUpOrvoBotOutboundCall: ({ outboundCallId }, context) => ({
      accepted: outbound.hangUp(callerOf(context), outboundCallId),
    }),
    transferOrvoBotOutboundCall: ({ outboundCallId }, context) => ({
      accepted: outbound.transfer(callerOf(context), outboundCallId),
    }),
    retryOrvoBotOutboundCallRecording: ({ outboundCallId }, context) => ({
      accepted: outbound.retryRecording(callerOf(context), outboundCallId),
    }),
  });
