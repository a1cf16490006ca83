import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { oneOf, payloadMatching, payloadParsed } from '../../foundation/validate/payload.ts';
import {
  rpcArray,
  rpcBoolean,
  rpcLiteral,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
  rpcUnion,
  rpcUnknown,
} from '../../foundation/validate/rpcValidator.ts';

export const agentId = payloadParsed<string>('agent id', (value) => {
  const data = parseAgentId(value);
  return data === null ? { success: false } : { success: true, data };
});

const index = (label: string) =>
  payloadMatching(
    label,
    (value): value is number =>
      Number.isSafeInteger(value) && (value as number) >= 0 && (value as number) < 1000,
  );
const uint32 = payloadMatching(
  'uint32 limit',
  (value): value is number =>
    Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 0xffffffff,
);
const instruction = payloadMatching(
  'try-on instruction',
  (value): value is string => typeof value === 'string' && value.trim() !== '' && value.length <= 500,
);

interface Place {
  latitude: number;
  longitude: number;
}
const isPlace = (value: unknown): value is Place => {
  const { latitude, longitude } = (value ?? {}) as Partial<Place>;
  return Math.abs(latitude ?? Number.NaN) <= 90 && Math.abs(longitude ?? Number.NaN) <= 180;
};
const area = payloadMatching(
  'places search area',
  (value): value is { southWest: Place; northEast: Place } => {
    const { southWest, northEast } = (value ?? {}) as { southWest?: unknown; northEast?: unknown };
    return isPlace(southWest) && isPlace(northEast) && southWest.latitude <= northEast.latitude;
  },
);

const entry = { agentId, entryId: rpcString() };
const sessionId = rpcOptional(rpcString());
const product = { ...entry, cardIndex: index('card index'), productIndex: index('product index'), sessionId };
const placesCard = { ...entry, cardIndex: index('places card index') };

export const listQueryArgs = rpcObject({
  query: rpcString(),
  limit: rpcOptional(uint32),
  continuation: rpcOptional(rpcUnknown()),
});
export const createAgentArgs = rpcObject({
  name: rpcString(),
  description: rpcString(),
  /** However often the creation is asked for, one Bot comes of it. */
  clientNonce: rpcString(),
  origin: rpcOptional(rpcString()),
  title: rpcOptional(rpcString()),
  avatarShape: rpcOptional(rpcString()),
  avatarColor: rpcOptional(rpcString()),
  harness: rpcOptional(rpcString()),
  isIntroductionSuppressed: rpcOptional(rpcBoolean()),
  isKickstartRequested: rpcOptional(rpcBoolean()),
});
export const createGroupArgs = rpcObject({
  name: rpcString(),
  description: rpcOptional(rpcString()),
  memberAgentIds: rpcArray(agentId),
  humanMemberUserIds: rpcOptional(rpcArray(rpcNumber())),
  creationRoute: rpcOptional(
    rpcUnion(
      rpcObject({ kind: rpcLiteral('box') }),
      rpcObject({ kind: rpcLiteral('temporal'), scope: rpcString() }),
    ),
  ),
  clientNonce: rpcOptional(rpcString()),
});
export const groupMembersArgs = rpcObject({
  id: agentId,
  memberAgentIds: rpcArray(agentId),
  requesterAgentId: rpcOptional(agentId),
});
export const placesAreaArgs = rpcObject({
  ...placesCard,
  area,
  language: rpcOptional(rpcString()),
  sessionId,
});
export const placeDetailsArgs = rpcObject({ ...placesCard, placeId: rpcString(), sessionId });
export const productArgs = rpcObject(product);
export const tryOnArgs = rpcObject({
  ...product,
  variantOptions: rpcRecord(rpcString()),
  fromTryOnImageId: rpcOptional(rpcString()),
  instruction: rpcOptional(instruction),
});
export const airlineCheckoutArgs = rpcObject({
  ...entry,
  cardIndex: index('card index'),
  offerId: rpcString(),
  sessionId,
});
export const labelerAnswerArgs = rpcObject({
  ...entry,
  action: rpcOptional(oneOf('labeler question action', ['answer', 'dismiss', 'stop_asking', 'undo'])),
  answer: rpcOptional(rpcUnknown()),
  sessionId,
});
