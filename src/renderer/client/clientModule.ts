import type { Clock } from '../../foundation/clock.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import type { CommerceRuntime } from './credits/prepaid.ts';
import type { SliceRegistry } from './persistence/sliceRegistry.ts';
import type { Reports } from './telemetry/reports.ts';
import type { DesktopClient } from './transport/desktopClient.ts';
import type { CoordinatorSource } from './transport/source.ts';
import type { LegacyPersistence } from './ui-state/recordSlice.ts';

export interface ClientSession {
  readonly isDisposed: boolean;
  readonly accountSlot: CellView<string | null>;
  /** Aborts when the account changes. */
  accountScope(): AbortSignal;
}

export interface ModuleLifecycle {
  /** The account is changing: nothing of the old one may stay, nor arrive later. */
  reset(): void;
  dispose(): void;
  /** Asks the host at once for what the restoring needs besides the stored entries, which are read meanwhile. */
  ask?(accountSlot: string | null): void;
  /** Reads back what the page keeps for the account, or for nobody. The host answers by now. */
  restore?(accountSlot: string | null): Promise<void>;
  /** An account is there; from now on the module may read. */
  connect?(): void;
  /** Events may have been missed. */
  noteReconnect?(): void;
  /** The user is back; heard once a minute at most. */
  noteWindowFocus?(): void;
}

/** One area of the pages' data. `members` are for screens, `ports` for other modules and the root. */
export interface ClientModule<Members extends object, Ports extends object = object> {
  members: Members;
  ports: Ports;
  lifecycle: ModuleLifecycle;
}

/** A module's factory picks from these. */
export interface ModuleDeps {
  desktop: DesktopClient;
  source: CoordinatorSource;
  registry: SliceRegistry;
  clock: Clock;
  session: ClientSession;
  /** To be called before the page is told of another account: whatever was begun for this one has to end first. */
  leaveAccount(): Promise<void>;
  reports: Reports;
  legacyPersistence: LegacyPersistence | null;
  /** Whether the system has a network. Without it, the page counts as online. */
  connectivity?: CellView<boolean> | undefined;
  /** The partner's code for the wallet, which no store may import. */
  loadCommerceRuntime?: (() => Promise<CommerceRuntime>) | undefined;
}
