import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import type { SettingsAnchorId } from '../../../foundation/deeplink/settingsAnchors.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import type { Client } from '../client.ts';
import { addressedSessionId } from '../transcript/viewedSession.ts';
import { text } from './messages.ts';
import { type OpenUnaskedDeps, type Opening, openUnasked } from './openUnasked.ts';
import type { InAppOutcome } from './outcomes.ts';
import { createActInAppWatcher, createOpenInAppWatcher, type InAppWatcherDeps } from './watchers.ts';

export interface ActInAppOptions {
  /** What the window lets Bots do. Without it, no Bot acts in this window. */
  actInApp?: {
    settingLabel(anchor: SettingsAnchorId): string;
    openLink(link: AppLink, opening: Opening): void;
    onError?(error: unknown): void;
  };
  isDocumentVisible?(): boolean;
  isUserWriting?(): boolean;
  onActInApp?(outcome: InAppOutcome, entryId: string): void;
}

export function wireActInApp(client: Client, options: ActInAppOptions): { dispose(): void } | null {
  const { actInApp } = options;
  if (!actInApp) return null;
  const { transcript, selection, roster, botActions } = client;
  const deps: InAppWatcherDeps = {
    transcript,
    selection: {
      readCurrentAgentId: selection.readCurrentAgentId,
      // With a teammate's Bot no session is selected, and yet the user looks at one of their own.
      readCurrentSessionId: () => addressedSessionId(client, selection.readCurrentAgentId() ?? ''),
    },
    roster,
    isEnabled: () =>
      client.accountSlot.get() !== null && client.firstBoxBoot.get().privacyBlock.kind !== 'blocked',
    isDocumentVisible: () => options.isDocumentVisible?.() !== false,
    onOutcome: options.onActInApp,
    onError: actInApp.onError,
  };
  const disturbance: OpenUnaskedDeps = {
    affordances: botActions,
    isUserWriting: () => options.isUserWriting?.() === true,
    last: { openedAtMs: -Infinity },
  };
  const watchers = [
    createActInAppWatcher({
      ...deps,
      async execute(request, agentId) {
        const { executeInAppAction } = await import('./execute.ts');
        return executeInAppAction(request, agentId, {
          ...actInApp,
          ...disturbance,
          client,
          affordances: botActions,
        });
      },
    }),
    createOpenInAppWatcher({
      ...deps,
      open: (link) =>
        void openUnasked(disturbance, translate(text.wantsToOpen), (opening) =>
          actInApp.openLink(link, opening),
        ),
    }),
  ];
  return { dispose: () => watchers.forEach((watcher) => watcher.dispose()) };
}
