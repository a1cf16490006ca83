import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import type { KeyInput } from '../../../desktop-runtime/contract/pages.ts';
import { shortcutKeyOf } from '../../../foundation/shortcutKey.ts';

export type WindowShortcut = 'fullscreen' | 'toggledevtools' | 'reload' | 'quit';
export type ZoomDirection = 'in' | 'out' | 'reset';

/** The shortcuts that work in every window, whatever its page does. */
export function windowShortcutOf(key: KeyInput, platform: Facts['platform']): WindowShortcut | null {
  if (key.phase !== 'down') return null;
  const isMac = platform === 'darwin';
  const name = shortcutKeyOf(key);
  if (name === 'f11') return 'fullscreen';
  if (name === 'f12') return 'toggledevtools';
  if (isMac && name === 'f' && key.meta && key.control) return 'fullscreen';
  // With the Option key, a Mac's keyboard gives another letter.
  if (isMac && (name === 'i' || key.code === 'KeyI') && key.meta && key.alt) return 'toggledevtools';
  if (!isMac && name === 'i' && key.control && key.shift && !key.alt && !key.meta) return 'toggledevtools';
  if (!hasPrimary(key, platform)) return null;
  if (name === 'r' && !key.shift) return 'reload';
  return name === 'q' ? 'quit' : null;
}

const zoomKeys: Readonly<Record<string, ZoomDirection>> = {
  '+': 'in',
  '=': 'in',
  '-': 'out',
  _: 'out',
  0: 'reset',
};

export function zoomDirectionOf(key: KeyInput, platform: Facts['platform']): ZoomDirection | null {
  if (key.phase !== 'down' || !hasPrimary(key, platform)) return null;
  const name = shortcutKeyOf(key);
  return Object.hasOwn(zoomKeys, name) ? (zoomKeys[name] ?? null) : null;
}

const hasPrimary = ({ meta, control, alt }: KeyInput, platform: Facts['platform']) =>
  (platform === 'darwin' ? meta : control) && !alt;
