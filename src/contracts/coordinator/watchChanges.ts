/** A page that a Bot wrote has another title, other content or other data. */
export interface PageChange {
  page: { kind: 'canvas'; canvasId: string } | { kind: 'document'; storeId: string; documentId: string };
  /** Empty when only the data changed. */
  title: string;
  atMs: number;
  contentChanged: boolean;
  dataChangedIds?: string[];
  dataChangedRunId?: string;
}

export const USER_SETTINGS_FIELDS = [
  'mcpServers',
  'timeZone',
  'autoReview',
  'pinnedAgents',
  'sidebarSections',
  'hasSeenOnboarding',
  'mainAgent',
  'zellToolAccess',
  'jobRole',
  'libraryPins',
  'cart',
] as const;
export type UserSettingsField = (typeof USER_SETTINGS_FIELDS)[number];

export type ServerRosterChange =
  | { kind: 'agent'; agentId: string }
  /** The backend doesn't say which Bot has changed. */
  | { kind: 'resync' }
  /** Unless `explicit`, any of the fields may have changed. */
  | { kind: 'user-settings'; fields: readonly UserSettingsField[]; explicit: boolean };

/** What a Bot does on the screen of its computer. */
export interface ComputerAction {
  agentId: string;
  type: string;
  x: number;
  y: number;
  button: string;
  count: number;
  atMs: number;
}

/** The user's box, as the backend sees it. */
export interface ServerBoxState {
  runState: 'hibernated' | 'running' | 'starting' | 'absent' | 'unknown';
  isRecreateInFlight: boolean;
  /** Absent when the backend doesn't say; the box may say it then. */
  isImageUpdateAvailable?: boolean;
  isHostUpdateAvailable?: boolean;
  hostVersion: string | null;
  diskPressure: 'none' | 'soft' | 'hard' | 'unknown';
  updatedAtMs: number;
}
