import { number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';

/** The host tells a page that the user has asked for the menu in a frame whose content isn't ours. */
export const frameMenu = rpcObject({
  /** The frame's own address. */
  url: text,
  /** Where, in the frame. */
  x: number,
  y: number,
  /** What the user has selected there. */
  words: text,
});
export type FrameMenu = Checked<typeof frameMenu>;
