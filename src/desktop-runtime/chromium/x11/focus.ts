import type { XConnection } from './connection.ts';
import type { XProperties } from './properties.ts';

/** Which window has the focus, whichever program it belongs to. */
export interface DesktopFocus {
  /** Null also without a window manager, which alone knows. */
  holder(): Promise<number | null>;
  give(window: number): Promise<void>;
}

const ACTIVE_WINDOW = '_NET_ACTIVE_WINDOW';
/** A window manager may refuse what a program asks for by itself. */
const AS_THE_USER = 2;

export const createFocus = ({ root }: XConnection, properties: XProperties): DesktopFocus => ({
  holder: async () => (await properties.read(root, ACTIVE_WINDOW))[0] || null,
  give: (window) => properties.askWindowManager(window, ACTIVE_WINDOW, [AS_THE_USER]),
});
