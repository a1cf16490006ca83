import { Code } from '@connectrpc/connect';
import {
  ChatTurnsMethods,
  OrvoBotCardPhotoOutcome as Outcome,
} from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import type { CardPhotoReader } from '../card-photos/onDeviceReader.ts';

const CardPhotoService = serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods);

/** Up to 20 MiB have to be sent first. */
const READ_TIMEOUT_MS = 60_000;

export function createBackendCardPhotoReader(deps: BotClientDeps): CardPhotoReader {
  const { service, callOptions } = botClient(CardPhotoService, deps, READ_TIMEOUT_MS);
  return {
    async readCardPhoto({ photos }, signal) {
      try {
        const { outcome, number, expMonth, expYear, cardholderName, securityCode } =
          await service().extractOrvoBotCardFromPhoto({ photos }, { ...callOptions, signal });
        if (outcome === Outcome.READ)
          return { outcome: 'read', number, expMonth, expYear, cardholderName, securityCode };
        return { outcome: outcome === Outcome.NOT_FOUND ? 'not_found' : 'unavailable' };
      } catch (error) {
        if (isConnectError(error, Code.ResourceExhausted)) return { outcome: 'rate_limited' };
        if (isConnectError(error, Code.PermissionDenied)) return { outcome: 'refused' };
        if (isConnectError(error, Code.InvalidArgument)) return { outcome: 'invalid_photo' };
        throw error;
      }
    },
  };
}
