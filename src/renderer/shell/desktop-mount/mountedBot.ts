import type { DesktopMount } from '../../../contracts/host/desktopMount.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';

/** Which Bot stands on the desktop, as the host has told. */
export const mountedBot: Cell<DesktopMount> = createCell(
  { isSupported: false, isAvailable: false, agentId: null, sinceMs: 0 },
  { name: 'desktop-mount' },
);
