import { SHORTCUT_PRESSED, SHORTCUTS_WANTED } from '../../foundation/frames/shortcutNotices.ts';
import { flag, text } from '../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** A key press as a frame reports it. The event itself stays in the frame. */
export const pressFields = {
  key: text,
  code: text,
  metaKey: flag,
  ctrlKey: flag,
  altKey: flag,
  shiftKey: flag,
};

/** What a frame whose content isn't ours tells the page of the app's shortcuts. */
export const frameShortcutNotice = rpcVariants('type', {
  [SHORTCUTS_WANTED]: { proof: text },
  [SHORTCUT_PRESSED]: { proof: text, press: rpcObject(pressFields) },
});
