import type { CallOptions, Demand } from '../../foundation/edge/portSession.ts';
import { joinByName } from '../../foundation/joinByName.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';
import type { MethodDeclaration } from './methodDeclaration.ts';
import { attachmentMethods } from './methods/attachments.ts';
import { avatarMethods } from './methods/avatars.ts';
import { channelMethods } from './methods/channels.ts';
import { cloudAgentMethods } from './methods/cloudAgents.ts';
import { commerceMethods } from './methods/commerce.ts';
import { computerMethods } from './methods/computer.ts';
import { connectorMethods } from './methods/connectors.ts';
import { conversationMethods } from './methods/conversations.ts';
import { groupMethods } from './methods/groups.ts';
import { hostOnlyMethods } from './methods/hostOnly.ts';
import { placeMethods } from './methods/places.ts';
import { requestMethods } from './methods/requests.ts';
import { rosterMethods } from './methods/roster.ts';
import { routineMethods } from './methods/routines.ts';
import { searchMethods } from './methods/search.ts';
import { secretMethods } from './methods/secrets.ts';
import { sendingMethods } from './methods/sending.ts';
import { skillMethods } from './methods/skills.ts';
import { taskMethods } from './methods/tasks.ts';
import { teachingMethods } from './methods/teaching.ts';
import { templateMethods } from './methods/templates.ts';
import { transcriptMethods } from './methods/transcripts.ts';
import { trayMethods } from './methods/trays.ts';
import { voiceMethods } from './methods/voice.ts';

const pageMethods = joinByName('coordinator methods', [
  transcriptMethods,
  sendingMethods,
  conversationMethods,
  requestMethods,
  secretMethods,
  rosterMethods,
  groupMethods,
  avatarMethods,
  searchMethods,
  templateMethods,
  cloudAgentMethods,
  channelMethods,
  voiceMethods,
  skillMethods,
  connectorMethods,
  taskMethods,
  trayMethods,
  routineMethods,
  computerMethods,
  teachingMethods,
  attachmentMethods,
  commerceMethods,
  placeMethods,
]);

/** The host may call the pages' methods too. */
const methods = joinByName('coordinator methods', [pageMethods, hostOnlyMethods]);

export type PageMethod = keyof typeof pageMethods;
export type CoordinatorMethod = keyof typeof methods;

export type MethodArgs<Method extends CoordinatorMethod> =
  (typeof methods)[Method] extends MethodDeclaration<infer Args> ? Args : never;
export type MethodReply<Method extends CoordinatorMethod> =
  (typeof methods)[Method] extends MethodDeclaration<unknown, infer Reply> ? Reply : never;

/** One function for each method, as the host sees them on the other side of the port. */
export type CoordinatorLegs = {
  readonly [Method in CoordinatorMethod]: MethodArgs<Method> extends null
    ? (options?: CallOptions) => Promise<MethodReply<Method>>
    : (args: MethodArgs<Method>, options?: CallOptions) => Promise<MethodReply<Method>>;
};

export const PAGE_METHODS = Object.keys(pageMethods) as readonly PageMethod[];
export const COORDINATOR_METHODS = Object.keys(methods) as readonly CoordinatorMethod[];

export const declarationOf = (method: string): MethodDeclaration | undefined =>
  isKeyOf(methods, method) ? methods[method] : undefined;

export const takesArgs = (method: CoordinatorMethod): boolean => methods[method].args !== null;

export const COORDINATOR_LEGS_DEMAND: Readonly<Partial<Record<string, Demand>>> = Object.fromEntries(
  Object.entries(methods).flatMap(([method, { demand }]) => (demand ? [[method, demand]] : [])),
);

/**
 * What the coordinator needs its way to the gateway for. The host wakes a sleeping box for a person's path, and only
 * describes it for "describes".
 */
export const GATEWAY_PATH_DEMAND: Readonly<Partial<Record<string, Demand | 'describes'>>> = {
  ...COORDINATOR_LEGS_DEMAND,
  gateway: 'background',
  'passkey-provider': 'background',
  'local-exec-refresh': 'describes',
};
