import { voiceCallRecord } from '../../foundation/voice-call/callRecord.ts';
import {
  VOICE_CALL_NUDGE_MAIN_TOOL,
  VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
} from '../../foundation/voice-call/callTools.ts';
import { callSearchResult } from '../../foundation/voice-call/conversationSearch.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { BotProtocolError, botClient } from '../bot-services/clients/botClient.ts';
import { refusedAction } from '../bot-services/server-bots/actions/actionFailure.ts';
import { checkedRequests } from '../bot-services/server-bots/actions/checkedRequests.ts';
import type { ServerRequests } from '../hostArea.ts';
import { createHarnessRelay, type ToolInvocation } from './harnessRelay.ts';
import { VoiceCallsService } from './mintCredential.ts';

const CONTROLS = {
  transfer: 'transferOrvoBotOutboundCall',
  hang_up: 'hangUpOrvoBotOutboundCall',
  retry_recording: 'retryOrvoBotOutboundCallRecording',
} as const;

/** Only the page knows what was said last, and the backend's answers to these tools don't depend on it. */
const UNKNOWN_LINE: ToolInvocation['line'] = {
  theyJustTalked: false,
  newsOwed: false,
  receiptOwed: false,
  alreadySpokeThisTurn: false,
};

/** The calls of Bots that live on the server. */
export function callActions({ readTimeZone }: { readTimeZone(): string | null }): ServerRequests {
  const serve = async (access: BackendAccess, invocation: Omit<ToolInvocation, 'line'>) => {
    const { kind, output } = await createHarnessRelay({ access, readTimeZone }).tool({
      ...invocation,
      line: UNKNOWN_LINE,
    });
    if (kind === 'unknown_tool' || kind === 'invalid_input')
      throw refusedAction(`The backend doesn't serve ${invocation.name}.`);
    return output;
  };

  return checkedRequests({
    async recordVoiceCall({ agentId, record }, { access }) {
      const { service, callOptions } = botClient(VoiceCallsService, { access });
      await service().recordOrvoBotVoiceCall({ agentId, record: { ...record } }, callOptions);
      return null;
    },
    async getVoiceCall({ id, callId }, { access }) {
      const { service, callOptions } = botClient(VoiceCallsService, { access });
      const { record } = await service().getOrvoBotVoiceCall({ agentId: id, callId }, callOptions);
      if (!record) return null;
      const read = voiceCallRecord.check(record, []);
      if (!read.ok) throw new BotProtocolError(`The record of a call has an invalid ${read.path.join('.')}`);
      return read.value;
    },
    async nudgeVoiceCall({ request, ...call }, { access }) {
      const answer = await serve(access, { ...call, name: VOICE_CALL_NUDGE_MAIN_TOOL, input: { request } });
      const { relay } = isUnknownRecord(answer) ? answer : {};
      if (relay === 'accepted') return { relay };
      if (relay === 'refused') return { relay, refusal: 'agent-unavailable' };
      throw new BotProtocolError('voiceCallHarnessTool returned no relay');
    },
    async searchConversation({ agentId, callId, ...input }, { access }) {
      const name = VOICE_CALL_SEARCH_CONVERSATIONS_TOOL;
      const read = callSearchResult.check(await serve(access, { agentId, callId, name, input }), []);
      if (!read.ok) throw new BotProtocolError('voiceCallHarnessTool returned no hits');
      return read.value;
    },
    async controlOutboundCall({ outboundCallId, control }, { access }) {
      const { service, callOptions } = botClient(VoiceCallsService, { access });
      const { accepted } = await service()[CONTROLS[control]]({ outboundCallId }, callOptions);
      return { accepted };
    },
  });
}
