import { Code, ConnectError } from '@connectrpc/connect';
import { resolveBuiltInAddress, suggestBuiltInAddresses } from '../../contracts/host/builtInAddresses.ts';
import { areWithinCardPhotoLimits, type CardPhotoRead } from '../../contracts/host/cardPhotos.ts';
import {
  ChatTurnsMethods,
  OrvoBotAddressLookupOutcome,
  OrvoBotCardPhotoOutcome as Outcome,
} from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';

/** "partial": number and name, but neither expiry nor code. */
export type CardPhotoOutcome = CardPhotoRead['outcome'] | 'partial';

/** What every photo shows, whatever is on it. The number is one that is set aside for tests. */
export const PHOTOGRAPHED_CARD = {
  number: '4000056655665556',
  expMonth: 12,
  expYear: 34,
  cardholderName: 'ADA LOVELACE',
  securityCode: '737',
};

const refuse = (message: string, code: Code) => () => {
  throw new ConnectError(message, code);
};

const PHOTO_ANSWERS = {
  read: () => ({ outcome: Outcome.READ, ...PHOTOGRAPHED_CARD }),
  partial: () => ({ outcome: Outcome.READ, ...PHOTOGRAPHED_CARD, expMonth: 0, expYear: 0, securityCode: '' }),
  not_found: () => ({ outcome: Outcome.NOT_FOUND }),
  unavailable: () => ({ outcome: Outcome.UNAVAILABLE }),
  rate_limited: refuse('Too many photos.', Code.ResourceExhausted),
  refused: refuse('This account doesn’t read card photos.', Code.PermissionDenied),
  invalid_photo: refuse('Those aren’t photos.', Code.InvalidArgument),
} satisfies Record<CardPhotoOutcome, () => object>;

/** What helps with filling in a form. */
export const lookupMethods = ({ habits }: CloudParts) =>
  backendMethods('OrvoBotService', ChatTurnsMethods, {
    extractOrvoBotCardFromPhoto: ({ photos }) =>
      PHOTO_ANSWERS[
        areWithinCardPhotoLimits(photos) ? (habits.cardPhotoOutcome ?? 'read') : 'invalid_photo'
      ](),
    suggestOrvoBotAddresses: ({ query }) => ({
      outcome: OrvoBotAddressLookupOutcome.SUGGESTED,
      suggestions: suggestBuiltInAddresses(query),
    }),
    resolveOrvoBotAddress: ({ id }) => ({ parts: resolveBuiltInAddress(id) }),
  });
