import { createContext } from 'react';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import type { AppLink } from '../../foundation/deeplink/appLinks.ts';
import type { SettingsPlace } from '../../foundation/deeplink/settingsAnchors.ts';
import type { TemplateImportEntry } from '../../foundation/deeplink/templateLinks.ts';
import type { AgentPaneTab, WebhookField } from '../../foundation/model/bots/agentPane.ts';
import type { SlackThreadRef } from '../../foundation/model/connectors/slackThread.ts';

/** A page of the marketplace. Without an id, all Bots that others made. */
export type CustomizeReference =
  | {
      kind: 'plugin';
      id: string;
      isToConnect?: boolean;
      slackThread?: SlackThreadRef | undefined;
      /** What was typed in the palette, to which the user comes back. */
      returnQuery?: string;
    }
  | { kind: 'bot'; id?: string | undefined }
  /** An app of this Mac. */
  | { kind: 'mac-app'; app: 'mail' };

/** What a chip in a text stands for. */
export interface Reference {
  kind: string;
  id: string;
}

export interface FileTarget {
  agentId: string;
  path: string;
  name?: string;
  sizeBytes?: number;
  /** Opens a picture to be drawn on. */
  isToMark?: boolean;
}

/** A place in a Bot's info pane. */
export interface PaneRequest {
  agentId: string;
  overviewTab?: AgentPaneTab;
  automationId?: string;
  /** A field among that routine's details. */
  target?: WebhookField;
  /** A view that lies behind a row of the overview. */
  section?: 'settings';
}

export interface OpenComputerOptions {
  trigger?: ArgsOf<'reportOpenComputer'>['trigger'];
  /** Otherwise the user only watches. */
  takesControl?: boolean;
}

/** The parts of a team Bot that can be set up, each in a dialog of its own. */
export const TEAM_BOT_TOOL_PANELS = [
  'skills',
  'files',
  'plugins',
  'secrets',
  'service-accounts',
  'slack',
  'teams',
] as const;
export const TEAM_BOT_PANELS = ['details', ...TEAM_BOT_TOOL_PANELS] as const;
export type TeamBotPanel = (typeof TEAM_BOT_PANELS)[number];

export interface TeamBotPlace {
  agentId: string;
  panel: TeamBotPanel;
  /** The panel `service-accounts` begins with the form for this plugin, `plugins` with its page. */
  pluginId?: string | undefined;
  /** The panel `plugins` begins with this secret. */
  secretName?: string | undefined;
  /** What the panel `details` begins with for those who manage the Bot. */
  opens?: (typeof TEAM_BOT_TOOL_PANELS)[number] | undefined;
}

/** The dialogs over the user's prepaid credits. */
export type CreditsView = 'top-up' | 'auto-top-up' | 'monthly-spend-limit';

export interface SeededPrompt {
  /** The words are a stranger's. */
  isFromOutside?: boolean;
  onSent?(): void;
}

interface Laid {
  /** Opens over the view that asks for it, to which the user then comes back. */
  isOver?: boolean;
}

/** `prepare` loads what would open. */
export type OpenReference = ((reference: Reference, label: string) => void) & {
  prepare?(reference: Reference, label: string): void;
};

/** What chats and features ask of the window around them. An action is left out in a window that has no view for it. */
export interface ShellActions {
  openThread(thread: { agentId: string; taskId: string; focusEntryId?: string }): void;
  seedPrompt(agentId: string, prompt: string, how?: SeededPrompt): void;
  openPane?(request: PaneRequest): void;
  /** Looks through the messages of all conversations. */
  searchMessages?(query: string): void;
  openSettings?(target: SettingsPlace, how?: { isUnasked?: boolean } & Laid): void;
  /** The marketplace. `prepare` loads what it begins with. */
  openCustomize?: ((reference?: CustomizeReference) => void) & { prepare(): void };
  openReference?: OpenReference;
  openTeamBot?(place: TeamBotPlace): void;
  /** All the Bots that the user's team shares. */
  browseTeamBots?(): void;
  openCredits?(view: CreditsView): void;
  openEntity?(id: string): void;
  /** One of the app's own links. `isFromOutside`: the system handed it in, so any web page may have sent it. */
  openDeepLink?(link: AppLink, origin?: { isFromOutside: boolean }): void;
  /** Shows a template, and offers to make a Bot of it. */
  importBotTemplate?(shareId: string, importEntry?: TemplateImportEntry, how?: Laid): void;
  openCloudAgent?(bcId: string): void;
  openComputer?(subagentId?: string, options?: OpenComputerOptions): void;
  openFile?(file: FileTarget): void;
}

export const ShellActionsContext = createContext<ShellActions | null>(null);

/** The id of the info pane's element, for the controls that open it. */
export const INFO_PANE_ID = 'tamb-info-pane';
