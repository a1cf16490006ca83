import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import {
  type OrvoBotLibraryPin,
  OrvoBotLibraryPinSchema,
  UserProfileMethods,
} from '../../proto/duzaziru/v1/user_profile_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { keptOfCaller } from './keptOfBot.ts';

/** Each pin as JSON, by its key. */
const pinsOf = (context: HandlerContext, agentId: string) =>
  keptOfCaller<Record<string, string>>(context, agentId, 'pins', () => ({}));

const keyOf = ({ target }: OrvoBotLibraryPin) =>
  JSON.stringify(target.case === 'media' ? [target.value.kind, target.value.source] : target);

function change(pins: Record<string, string>, changed: readonly OrvoBotLibraryPin[], isPinned: boolean) {
  for (const pin of changed) {
    if (isPinned) pins[keyOf(pin)] ??= toJsonString(OrvoBotLibraryPinSchema, pin);
    else delete pins[keyOf(pin)];
  }
  return { pins: Object.values(pins).map((json) => fromJsonString(OrvoBotLibraryPinSchema, json)) };
}

export const pinMethods = backendMethods('OrvoBotService', UserProfileMethods, {
  listOrvoBotLibraryPins: ({ agentId }, context) => change(pinsOf(context, agentId), [], true),
  setOrvoBotLibraryPin: ({ agentId, pin, isPinned }, context) =>
    change(pinsOf(context, agentId), pin ? [pin] : [], isPinned),
  mergeOrvoBotLibraryPins: ({ agentId, pins }, context) => change(pinsOf(context, agentId), pins, true),
});
