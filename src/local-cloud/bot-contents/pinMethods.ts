import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import {
  type OrvoBotLibraryPin,
  OrvoBotLibraryPinSchema,
  UserProfileMethods,
} from '../../proto/duzaziru/v1/user_profile_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { Refused } from '../world/refused.ts';
import { savedForCaller } from './contentAccess.ts';

/** Each pin as JSON, by its key. */
const pinsOf = (context: HandlerContext, agentId: string) =>
  savedForCaller<Record<string, string>>(context, agentId, 'pins', () => ({}));

const jsonOf = (pin: OrvoBotLibraryPin) => toJsonString(OrvoBotLibraryPinSchema, { ...pin, pinnedAtMs: 0n });

const listOf = (pins: Record<string, string>) => ({
  pins: Object.values(pins).map((json) => fromJsonString(OrvoBotLibraryPinSchema, json)),
});

function change(
  context: HandlerContext,
  agentId: string,
  changed: readonly OrvoBotLibraryPin[],
  isPinned: boolean,
) {
  const pins = pinsOf(context, agentId);
  for (const pin of changed) {
    // A pin is known by all that it says of its target, so a file that was sent again counts as another.
    const json = jsonOf(pin);
    const key = Object.keys(pins).find((each) => pins[each] === json) ?? json;
    if (isPinned) pins[key] = json;
    else delete pins[key];
  }
  callerOf(context).changes.tell({ kind: 'settings', fields: ['libraryPins'] });
  return listOf(pins);
}

export const pinMethods = backendMethods('OrvoBotService', UserProfileMethods, {
  listOrvoBotLibraryPins: ({ agentId }, context) => listOf(pinsOf(context, agentId)),
  setOrvoBotLibraryPin: ({ agentId, pin, isPinned }, context) =>
    change(context, agentId, pin ? [pin] : [], isPinned),
  mergeOrvoBotLibraryPins({ agentId, pins }, context) {
    const known = pinsOf(context, agentId);
    // A list begins with its first pin.
    if (Object.keys(known).length === 0) throw new Refused('not-found', 'Nothing is pinned there yet.');
    return change(context, agentId, pins, true);
  },
});
