import type { CloudAccount } from '../world/accounts.ts';

/** What happens when an app is added to the workspace. */
type Manner = 'adds-at-once' | 'asks-its-admin' | 'is-busy-at-first';

export interface Workspace {
  id: string;
  name: string;
  manner: Manner;
}

/** The workspaces of every user. Each takes apps in its own way. */
export const WORKSPACES: readonly Workspace[] = [
  { id: 'T0HARBOUR', name: 'Harbour Studio', manner: 'adds-at-once' },
  { id: 'T0COASTPATH', name: 'Coast Path Volunteers', manner: 'asks-its-admin' },
  { id: 'T0TIDEWATER', name: 'Tidewater Market', manner: 'is-busy-at-first' },
];

export const workspaceNamed = (id: string | undefined) => WORKSPACES.find((workspace) => workspace.id === id);

export interface SlackApp {
  workspaceId: string;
  status: 'pending' | 'installed';
  /** When the workspace's admin was asked. */
  requestFiledAtMs?: number;
  isRemovedInSlack?: boolean;
  isUnreachable?: boolean;
  needsUpdate?: boolean;
}

/** What an account has in Slack: where it may manage apps, and the apps of its Bots. */
interface SlackRecord {
  /** When each workspace was last authorised. */
  authorisedAtMs: Record<string, number>;
  apps: Record<string, SlackApp>;
  denials: Record<string, { workspaceId: string; atMs: number }>;
  /** Until when a busy workspace takes no app. */
  busyUntilMs: Record<string, number>;
}

export const slackOf = (owner: CloudAccount) =>
  owner.keep<SlackRecord>('slack apps', () => ({
    authorisedAtMs: {},
    apps: {},
    denials: {},
    busyUntilMs: {},
  }));
