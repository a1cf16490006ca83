import { payloadMapped } from '../../foundation/validate/payload.ts';
import {
  type Checked,
  type RpcValidator,
  rpcBoolean,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcRecord,
  rpcString,
  rpcUnknown,
} from '../../foundation/validate/rpcValidator.ts';
import {
  agentId,
  airlineCheckoutArgs,
  createAgentArgs,
  createGroupArgs,
  groupMembersArgs,
  labelerAnswerArgs,
  listQueryArgs,
  placeDetailsArgs,
  placesAreaArgs,
  productArgs,
  tryOnArgs,
} from './cardActionArgs.ts';
import { gatewayPauseArgs } from './gatewayPause.ts';
import { type CoordinatorMethod, METHODS_WITHOUT_ARGS, type MethodWithoutArgs } from './methods.ts';
import { sendPromptArgs } from './sendPromptArgs.ts';

export const tailReadArgs = rpcObject({
  id: agentId,
  limit: rpcNumber(),
  sessionId: rpcOptional(rpcString()),
  beforeSeq: rpcOptional(rpcNumber()),
  unreadBoundaryAt: rpcOptional(rpcNumber()),
  background: rpcOptional(rpcBoolean()),
});

/** The box checks these itself; here they only have to be a record. */
const anyRecord = rpcRecord(rpcUnknown());

/** Whoever knows a method's arguments adds them here, and pages and coordinator have them checked and typed. */
const knownArgs = {
  openAgentTail: tailReadArgs,
  getAgentTranscriptTail: tailReadArgs,
  sendPrompt: sendPromptArgs,
  searchAgents: listQueryArgs,
  searchMedia: listQueryArgs,
  createAgent: createAgentArgs,
  createGroup: createGroupArgs,
  setGroupMembers: groupMembersArgs,
  searchPlacesArea: placesAreaArgs,
  getPlaceDetails: placeDetailsArgs,
  searchSimilarProducts: productArgs,
  lookUpShoppingProduct: productArgs,
  generateTryOnImage: tryOnArgs,
  resolveAirlineCheckoutLink: airlineCheckoutArgs,
  answerLabelerQuestion: labelerAnswerArgs,
  setGatewayPaused: gatewayPauseArgs,
} satisfies Partial<Record<CoordinatorMethod, RpcValidator<unknown>>>;
type KnownArgs = typeof knownArgs;

export type MethodArgs<Method extends CoordinatorMethod> = Method extends MethodWithoutArgs
  ? null
  : Method extends keyof KnownArgs
    ? Checked<KnownArgs[Method]>
    : Record<string, unknown>;

const nothing = payloadMapped(rpcUnknown(), () => null);

export function argsValidatorOf(method: CoordinatorMethod): RpcValidator<unknown> {
  if ((METHODS_WITHOUT_ARGS as readonly string[]).includes(method)) return nothing;
  const known: Partial<Record<CoordinatorMethod, RpcValidator<unknown>>> = knownArgs;
  return known[method] ?? anyRecord;
}
