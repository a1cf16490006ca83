import type { AppLink } from '../../foundation/deeplink/appLinks.ts';
import type { LocaleState } from '../../foundation/model/settings/locales.ts';
import type { CloudAgentUpdate } from '../coordinator/cloudAgents.ts';
import type { AuthStatus, LoginFlight } from './authStatus.ts';
import type { BoxHostPhase, BoxMigration, EgressTunnelStatus } from './boxState.ts';
import type { DesktopMount, SubmittedPrompt } from './desktopMount.ts';
import type { ThemeState, TimeZoneState } from './desktopSettings.ts';
import type { AuthCompletion, McpListingUpdate } from './connectors.ts';
import type { PageExperiments } from './experiments.ts';
import type { WindowState } from './methods/windowsAndSettings.ts';
import type { NetworkDiagnostics } from './networkDiagnostics.ts';
import type { CanvasLocator, DocumentLocator } from './pages.ts';
import type { SelectedTeam, TeamMemberPolicy } from './teams.ts';
import type { PendingRestart, UpdateStatus } from './updateStatus.ts';

type Nothing = Record<never, never>;

/** What the host tells every page, by the name of the event. */
export interface HostEvents {
  /** From now on calls are answered. */
  'main-edge-served': Nothing;
  'deep-link': AppLink;

  // The account
  'mivren-auth-status-changed': AuthStatus;
  'mivren-login-flight-changed': LoginFlight | null;
  /** `kept`: still the same team, so what belongs to it stays valid. */
  'mivren-team-changed': SelectedTeam & { kept: boolean };
  'team-member-policy-changed': TeamMemberPolicy | null;
  'experiments-changed': PageExperiments;

  // The window and the app
  /** A window that is closed, also by a quit, waits for its page's `noteReadyToClose`, though not for long. */
  'close-began': Nothing;
  /** Also when the user comes back to a window that has the focus. */
  'window-focus': Nothing;
  'window-state-changed': WindowState;
  'zoom-factor-changed': number;
  'scroll-gesture': { phase: 'began' | 'ended' };
  'mouse-history-navigation': { direction: -1 | 1 };
  'theme-changed': ThemeState;
  'language-changed': LocaleState;
  'bot-color-changed': boolean | null;
  'time-zone-changed': TimeZoneState;
  /** By how much this computer's clock is ahead of the backend's; negative for one that is behind. */
  'clock-lead-changed': number;
  'update-status-changed': UpdateStatus;
  /** The user chose it in the application's menu. */
  'restart-to-update': PendingRestart;
  /** The app may restart by itself, since the user is away. */
  'restart-planned': Nothing;

  // The user's box and what it uses of this computer
  'box-host-phase-changed': { phase: BoxHostPhase };
  'box-migration-changed': BoxMigration;
  'update-computer-dispatched': { requestId: string };
  'egress-tunnel-enabled-changed': boolean;
  'egress-tunnel-forced-by-admin-changed': boolean;
  'egress-tunnel-status-changed': EgressTunnelStatus;
  'webauthn-proxy-changed': boolean;
  /** A developer wants to be shown around once more. */
  'onboarding-wanted': Nothing;
  /** What a run has found so far. */
  'network-diagnostics': NetworkDiagnostics;

  // Bots and their work
  /** The user clicked a notification. Told to one window only, as is the chime. */
  'focus-agent': { id: string; taskId?: string };
  'notification-chime': Nothing;
  /** Typed into the floating panel, to be sent as if typed here. Told to the main window alone. */
  'prompt-submitted': SubmittedPrompt;
  'desktop-mount-changed': DesktopMount;
  /** How much of a send's files is uploaded, from 0 to 1. */
  'attachment-commit-progress': { progressKey: string; fraction: number };
  'dictation-text': { sessionId: string; text: string } | { sessionId: string; isEnded: true };
  'page-title-changed': PageTitleChange;
  /** The user deleted it, in whichever window. */
  'canvas-deleted': CanvasLocator;
  'bot-file-upload-progress': { progressKey: string; fraction: number };
  'bot-auto-review-changed': { agentId: string };
  'cloud-agent-updated': CloudAgentUpdate;
  /** Whether news of cloud agents arrives. Told again now and then, for windows that opened later. */
  'cloud-agent-updates-live': boolean;

  // Connectors
  /** What became known after a listing was shown, in the order of its rows. Empty: read the rows again. */
  'mcp-listing-updated': McpListingUpdate[];
  'mcp-auth-settled': AuthCompletion;
  /** What the account has at 1Password may have changed: read it again. */
  'credentials-changed': Nothing;
}

export interface PageTitleChange {
  page: { kind: 'canvas'; canvasId: string } | ({ kind: 'document' } & DocumentLocator);
  title: string;
  atMs: number;
}
