import { ChatTurnsMethods, OrvoBotAddressLookupOutcome } from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { type AddressLookup, partsFrom, suggestionsFrom } from './addressLookup.ts';

const AddressService = serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods);

const SUGGEST_TIMEOUT_MS = 3000;
const RESOLVE_TIMEOUT_MS = 5000;

export function createBackendAddressLookup(deps: BotClientDeps): AddressLookup {
  const { service } = botClient(AddressService, deps);
  return {
    suggest: (query, sessionToken) =>
      suggestionsFrom('backend', async () => {
        const reply = await service().suggestOrvoBotAddresses(
          { query, sessionToken },
          { timeoutMs: SUGGEST_TIMEOUT_MS },
        );
        return reply.outcome === OrvoBotAddressLookupOutcome.SUGGESTED ? reply.suggestions : null;
      }),
    resolve: ({ id }, sessionToken) =>
      partsFrom(async () => {
        const reply = await service().resolveOrvoBotAddress(
          { id, sessionToken },
          { timeoutMs: RESOLVE_TIMEOUT_MS },
        );
        return reply.parts;
      }),
  };
}
