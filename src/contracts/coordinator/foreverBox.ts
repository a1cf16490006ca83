import { choice, flag, nonEmptyText, number, text } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';

const boxHandoff = rpcObject({
  requestId: nonEmptyText,
  instruction: rpcOptional(text),
  /** A picture of the screen at the moment when the Bot stopped, as a data address. */
  screen: rpcOptional(text),
});
/** The Bot has left its computer to the user, for a step that it can't do itself. */
export type BoxHandoff = Checked<typeof boxHandoff>;

const foreverBoxStatus = rpcObject({
  agentId: nonEmptyText,
  /** `running`, `starting`, `pulling`, `local`; any other means off. */
  state: text,
  vncUrl: rpcOptional(rpcNullable(text)),
  /** The screens of the Bot's subagents. */
  monitors: rpcOptional(rpcArray(rpcObject({ subagentId: nonEmptyText, vncUrl: text }))),
  handoff: rpcOptional(rpcNullable(boxHandoff)),
  pull: rpcOptional(rpcNullable(rpcObject({ percent: number }))),
  imageUpdateAvailable: rpcOptional(flag),
});
/** One Bot's computer, inside the user's box. */
export type ForeverBoxStatus = Checked<typeof foreverBoxStatus>;

export function parseForeverBoxStatus(value: unknown): ForeverBoxStatus | null {
  const checked = foreverBoxStatus.check(value, []);
  return checked.ok ? checked.value : null;
}

export const handBackTrigger = choice('button', 'viewer-closed', 'dismissed');
export type HandBackTrigger = Checked<typeof handBackTrigger>;

/** Names the refusal of a hand-back whose handoff is over already. */
export const STALE_HANDOFF = 'box-handoff/stale';

export type HandoffResolution = 'handed_back' | 'dismissed';
export const resolutionOf = (trigger: HandBackTrigger): HandoffResolution =>
  trigger === 'dismissed' ? 'dismissed' : 'handed_back';
