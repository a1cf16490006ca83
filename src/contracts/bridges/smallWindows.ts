import type { PageTransport } from '../../foundation/edge/declaration.ts';

/** What the pages of small windows get of the host. */
export interface PanelBridge {
  readonly edge: PageTransport;
  /** Null for a file that no person has picked or dropped. */
  pathOf(file: File): Promise<string | null>;
}

export interface CaptureBridge {
  readonly edge: PageTransport;
}

declare global {
  /** There in the floating panel's window alone. */
  var desktopMountPanel: PanelBridge | undefined;
  /** There in the window alone on which the user picks what to capture. */
  var desktopMountCaptureOverlay: CaptureBridge | undefined;
}
