import { choice, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';

/** What the host tells a page of a frame whose content isn't ours. */
export const frameLoss = rpcObject({
  /** The frame's own address. */
  url: text,
  /** Its process has died or was ended, since it hung or took too much memory; or the host has no such document. */
  reason: choice('ended', 'missing'),
});
export type FrameLoss = Checked<typeof frameLoss>;
