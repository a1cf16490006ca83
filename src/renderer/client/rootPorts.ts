import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import type { PageEventFamily, PageEvents } from '../../contracts/coordinator/pageEvents.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import type { AccountReadings } from './root/enabledFeatures.ts';
import type { RosterObserver } from './roster/rosterStore.ts';
import type { EntriesFeedObserver } from './transcript/entriesFeed.ts';

/** Settings that the backend says have changed elsewhere. */
export type ServerField =
  | 'mainAgent'
  | 'mainAgentRole'
  | 'autoReview'
  | 'zellToolAccess'
  | 'toolPermissions'
  | 'pinnedAgents'
  | 'sidebarSections'
  | 'libraryPins'
  | 'cart';

/** What the root calls on every module that has it, in the order of the modules. */
export interface RootPorts {
  /** The coordinator's events, by family. */
  sourceEvents?: { readonly [Family in PageEventFamily]?: (payload: PageEvents[Family]) => void };
  /** What happens in all conversations. */
  entriesFeed?: EntriesFeedObserver;
  /** The rows that the roster takes in, and the Bots that were deleted. */
  rosterEntries?: RosterObserver;
  noteTeamChanged?(change: HostEvents['mivren-team-changed']): void;
  /** Events of the backend were missed. */
  noteServerResync?(): void;
  /**
   * Called after `noteReconnect` when the backend's news may have been missed too. For changes that nobody else tells
   * of.
   */
  noteServerGap?(): void;
  noteAgentChanged?(agentId: string): void;
  noteServerField?: {
    readonly [Field in ServerField]?: (change: { isExplicit: boolean }) => void | Promise<void>;
  };
  /** Called each time the user comes back to the window. What was read after `sinceMs` needn't be read again. */
  noteEveryFocus?(focus: { sinceMs: number }): void;
  healFailedReads?(): void;
  /** The page is about to go. What the user has typed or begun a moment ago is stored once this has settled. */
  storeLastWrites?(): void | Promise<void>;
  /** The module's share of what decides which features there are. */
  featureReadings?: CellView<AccountReadings>;
}
