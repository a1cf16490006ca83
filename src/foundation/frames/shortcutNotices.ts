import type { KeyChord } from '../shortcutKey.ts';

/** How drawings, apps and files in frames pass on the app's shortcuts. Canvases do it by messages of their own. */

/** From a new document. */
export const SHORTCUTS_WANTED = 'tamb-frame-shortcuts-wanted';
export const SHORTCUT_PRESSED = 'tamb-frame-shortcut-pressed';
const SHORTCUTS_OFFERED = 'tamb-page-shortcuts-offered';

/** The page's answer, and again whenever they change. */
export interface ShortcutOffer {
  type: typeof SHORTCUTS_OFFERED;
  chords: readonly KeyChord[];
  /** Whoever knows it is our script, and not the content. So it comes once, before the content can listen. */
  proof?: string;
}

export const shortcutOffer = (offer: Omit<ShortcutOffer, 'type'>): ShortcutOffer => ({
  type: SHORTCUTS_OFFERED,
  ...offer,
});

export const isShortcutOffer = (data: { type?: unknown } | null): data is ShortcutOffer =>
  data?.type === SHORTCUTS_OFFERED;
