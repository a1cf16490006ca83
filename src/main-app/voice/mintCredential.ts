import { ConnectError } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { findNetworkErrorCode, isOfflineConnectivityError } from '../../foundation/errors/errorCause.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import type {
  VoiceCallCredential,
  VoiceCallMintFault,
  VoiceCallMintOutcome,
} from '../../foundation/voice-call/sessionPlan.ts';
import { VoiceCallsMethods } from '../../proto/duzaziru/v1/voice_calls_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { botClient } from '../bot-services/clients/botClient.ts';
import { voiceCallUsageRefusalOf } from './usageRefusal.ts';

export const VoiceCallsService = serviceOf('duzaziru.v1.OrvoBotService', VoiceCallsMethods);

/** The user is waiting for the call to begin. */
const MINT_TIMEOUT_MS = 10_000;

export async function mintVoiceCallSecret(access: BackendAccess): Promise<VoiceCallCredential> {
  const { service, callOptions } = botClient(VoiceCallsService, { access }, MINT_TIMEOUT_MS);
  const reply = await service().mintTambVoiceCallSecret({}, callOptions);
  const { clientSecret, expiresAtUnixSeconds, model, websocketUrl } = reply;
  return { clientSecret, expiresAtUnixSeconds: Number(expiresAtUnixSeconds), model, websocketUrl };
}

/** Reads the header of a refusal. A reason that this version doesn't know is still a refusal. */
function readVoiceCallMintRefusal(header: string | null): VoiceCallMintFault | null {
  if (!header) return null;
  return header === 'not_configured' ? header : 'rejected';
}

/** Never fails: the page tells the user why there is no call. */
export async function tryMintVoiceCallCredential(
  mint: () => Promise<VoiceCallCredential>,
): Promise<VoiceCallMintOutcome> {
  try {
    return { ok: true, credential: await mint() };
  } catch (error) {
    const detail = errorMessage(error).split('\n', 1)[0] ?? '';
    // A connection that was kept open notices only now that it is dead.
    const hasDropped = findNetworkErrorCode(error) === 'UND_ERR_SOCKET';
    if (hasDropped || isOfflineConnectivityError(error)) return { ok: false, offline: true, detail };
    const header = error instanceof ConnectError ? error.metadata.get(backendHeaders.voiceMintFault) : null;
    return {
      ok: false,
      fault: readVoiceCallMintRefusal(header),
      usageRefusal: voiceCallUsageRefusalOf(error),
      detail,
    };
  }
}
