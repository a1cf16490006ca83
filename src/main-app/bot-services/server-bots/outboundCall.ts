import { VoiceCallsMethods } from '../../../proto/duzaziru/v1/voice_calls_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const CallsService = serviceOf('duzaziru.v1.OrvoBotService', VoiceCallsMethods);

const PROCEDURES = {
  transfer: 'transferOrvoBotOutboundCall',
  hang_up: 'hangUpOrvoBotOutboundCall',
  retry_recording: 'retryOrvoBotOutboundCallRecording',
} as const;

// LATER(voice): the card of a phone call asks for this.
/** Steps into a phone call that a Bot has placed. */
export async function controlOutboundCall(
  { outboundCallId, control }: { outboundCallId: string; control: keyof typeof PROCEDURES },
  deps: BotClientDeps,
): Promise<{ accepted: boolean }> {
  const { service, callOptions } = botClient(CallsService, deps);
  const { accepted } = await service()[PROCEDURES[control]]({ outboundCallId }, callOptions);
  return { accepted };
}
