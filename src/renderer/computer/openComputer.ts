import { createCell } from '../../foundation/resources/cell.ts';
import type { Client } from '../client/client.ts';
import type { OpenComputerOptions } from '../client/shellActions.ts';

export interface ComputerOpening {
  takesControl: boolean;
  atMs: number;
  previousAtMs: number | null;
  wasAlreadyOpen: boolean;
}

/** How the overlay was last opened in this window. */
export const computerOpening = createCell<ComputerOpening | null>(null, { name: 'computer-opening' });

/** The window's way to its computer overlay. */
export interface ComputerOverlayRoute {
  isCurrent(): boolean;
  open(agentId: string): void;
}

export function openBoxComputerOverlay(
  { foreverBox, selection, reports, clock }: Pick<Client, 'foreverBox' | 'selection' | 'reports' | 'clock'>,
  route: ComputerOverlayRoute,
  subagentId?: string,
  { trigger = 'preview', takesControl = false }: OpenComputerOptions = {},
): void {
  const agentId = selection.readCurrentAgentId();
  if (agentId === null) return;
  const { status } = foreverBox.getStatus(agentId);
  const monitor = status?.monitors?.find((one) => one.subagentId === subagentId);
  reports.reportOpenComputer({
    trigger,
    hadVncUrl: Boolean(monitor?.vncUrl || status?.vncUrl),
    monitorFocused: subagentId !== undefined,
  });
  computerOpening.update((last) => ({
    takesControl,
    atMs: clock.now(),
    previousAtMs: last?.atMs ?? null,
    wasAlreadyOpen: route.isCurrent(),
  }));
  route.open(agentId);
  void foreverBox.ensure(agentId, { demand: 'person' });
}
