import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcNullable } from '../../../foundation/validate/rpcValidator.ts';
import { type DesktopMount, markMotion, mountableBot, panelHistory, promptEnd } from '../desktopMount.ts';

/** For the main window's page, which knows the Bots that can stand on the desktop. */
export const desktopMountMethods = {
  /** From now on the page receives the prompts that the user writes on the desktop. */
  followDesktopMount: rpcMethod<DesktopMount>().noArgs,
  /** Null takes the Bot away. */
  mountOnDesktop: rpcMethod().args({ agentId: rpcNullable(agentId) }),
  /** The mounted Bot shows as soon as it is among these. */
  shareMountableBots: rpcMethod().args({ accountSlot: nonEmptyText, bots: rpcArray(mountableBot) }),
  /** What the user and the mounted Bot have said since it was mounted, and whether it is working. */
  shareMountedTalk: rpcMethod().args({ agentId, messages: panelHistory, motion: rpcNullable(markMotion) }),
  /** What became of a `prompt-submitted`. */
  settleSubmittedPrompt: rpcMethod().args({ id: nonEmptyText, end: promptEnd }),
};
