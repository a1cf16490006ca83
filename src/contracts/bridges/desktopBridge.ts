import type { PageTransport } from '../../foundation/edge/declaration.ts';
import type { BootSnapshot } from '../host/bootSnapshot.ts';
import type { FaultBridge } from './faultReport.ts';
import type { GuestLine } from './guestLine.ts';

/** A port to the coordinator, and the account that it serves. */
export type TakePort = (port: MessagePort, accountSlot: string | null) => void;

export interface PortClaim {
  /** The port comes later, by itself. */
  request(): Promise<void>;
  release(): void;
}

/** All that the host gives to a page of the app. */
export interface DesktopBridge {
  /** Switches of this window, such as the Bot whose chat it shows. */
  readonly args: readonly string[];
  /** As it was when the document began. */
  readonly boot: BootSnapshot;
  readonly edge: PageTransport;
  /** Null while somebody else holds the claim. */
  readonly ports: { claim(onPort: TakePort): PortClaim | null };
  readonly local: {
    /** As it was when the document began. */
    getZoomFactor(): number;
    /** Null for a file that no person has picked or dropped. */
    pathOf(file: File): Promise<string | null>;
  };
  readonly startup: {
    noteAlive(): void;
    noteBootGateLanded(): void;
  };
  readonly faults: FaultBridge;
  /** For pages that are traced: brings the port that their traces go to. */
  readonly traces: { connect(take: (port: MessagePort) => void): void };
  readonly guests: GuestLine;
  /** Frames whose content isn't ours; see `frameLoss.ts` and `frameMenu.ts`. */
  readonly frames: {
    onLost(fn: (loss: unknown) => void): () => void;
    onMenu(fn: (menu: unknown) => void): () => void;
  };
}

declare global {
  /** The bridge. It is there before the page's first script, and frozen. */
  var tamb: DesktopBridge;
}
