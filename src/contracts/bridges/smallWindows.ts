import type { PageTransport } from '../../foundation/edge/declaration.ts';

/** What the pages of small windows get from the host. */
export interface PanelBridge {
  readonly edge: PageTransport;
  /** Null for a file that no person has picked or dropped. */
  pathOf(file: File): Promise<string | null>;
}

export interface CaptureBridge {
  readonly edge: PageTransport;
}

declare global {
  /** Only exists in the floating panel's window. */
  var desktopMountPanel: PanelBridge | undefined;
  /** Only exists in the window on which the user picks what to capture. */
  var desktopMountCaptureOverlay: CaptureBridge | undefined;
}
