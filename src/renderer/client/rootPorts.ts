import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import type { PageEventFamily, PageEvents } from '../../contracts/coordinator/pageEvents.ts';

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
  noteTeamChanged?(change: HostEvents['mivren-team-changed']): void;
  /** Events of the backend were missed. */
  noteServerResync?(): void;
  noteAgentChanged?(agentId: string): void;
  noteServerField?: {
    readonly [Field in ServerField]?: (change: { isExplicit: boolean }) => void | Promise<void>;
  };
  /** What was read since then needn't be read again. */
  noteEveryFocus?(focus: { sinceMs: number }): void;
  healFailedReads?(): void;
}
