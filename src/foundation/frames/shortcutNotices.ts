import type { KeyChord } from '../shortcutKey.ts';

/** How drawings, apps and files in frames pass on the app's shortcuts. Canvases do it by messages of their own. */

/** From a new document. Its proof comes again with each press, and shows that our script sent it, not the content. */
export const SHORTCUTS_WANTED = 'tamb-frame-shortcuts-wanted';
export const SHORTCUT_PRESSED = 'tamb-frame-shortcut-pressed';
const SHORTCUTS_OFFERED = 'tamb-page-shortcuts-offered';

/** The page's answer, sent again whenever the shortcuts change. */
export interface ShortcutOffer {
  type: typeof SHORTCUTS_OFFERED;
  chords: readonly KeyChord[];
}

export const shortcutOffer = (chords: readonly KeyChord[]): ShortcutOffer => ({
  type: SHORTCUTS_OFFERED,
  chords,
});

export const isShortcutOffer = (data: { type?: unknown } | null): data is ShortcutOffer =>
  data?.type === SHORTCUTS_OFFERED;
