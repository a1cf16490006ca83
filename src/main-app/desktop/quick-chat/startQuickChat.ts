import appPageBridge from '../../../bridges/appPage.ts?script';
import { type QuickChatEvents, quickChatEdge } from '../../../contracts/bridges/quickChat.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import { buildTambAgentDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { serveEdge } from '../../../foundation/edge/serveEdge.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { hostInvokeTransport } from '../../main-edge/hostInvokeTransport.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { guardTambMainWindowNavigation } from '../../../main-core/windows/navigationGuard.ts';
import { quickChatFileIn } from '../../../main-core/windows/quickChatFile.ts';
import type { AccountAdmission } from '../../accounts/accountAdmission.ts';
import type { ExperimentsService } from '../../accounts/experiments/experimentsService.ts';
import { callerFactsFrom, type EdgeSenderFacts } from '../../main-edge/callerFacts.ts';
import { onPageReset } from '../windows/pageResets.ts';
import { attachQuitKey } from '../windows/quitKey.ts';
import { createDesktopSpotlight, type DesktopSpotlight } from './quickChat.ts';
import { boundsAtCursor, openQuickChatWindow } from './quickChatWindow.ts';
import { createSpotlightSettingsStore } from './quickChatSettings.ts';

export interface QuickChatDeps {
  core: HostCore;
  admission: Pick<AccountAdmission, 'getStatus' | 'subscribe'>;
  experiments: Pick<ExperimentsService, 'checkFeatureGate' | 'subscribe'>;
}

export interface StartQuickChat extends QuickChatDeps {
  /** Account or gate may have taken the keys away. */
  onRevalidated(): void;
}

export type StartedQuickChat = Pick<DesktopSpotlight, 'holdsKeys' | 'wantsKeys' | 'dispose'>;

const GATE = 'tamb_desktop_spotlight';

/**
 * When a session has ended by itself, the user can go on writing: the prompt waits until the account is back. A user
 * who has signed out doesn't want to write to anybody.
 */
const hasAccount = (status: AuthStatus) => status.kind !== 'logged-out' || status.cause === 'sign-in-expired';

/** A line to the main Bot, over any application. */
export function startQuickChat({
  core,
  admission,
  experiments,
  onRevalidated,
}: StartQuickChat): StartedQuickChat {
  const { runtime, pages, mainWindows } = core;
  const { life, system, channels } = runtime;
  let status: AuthStatus = { kind: 'logging-in' };

  const spotlight = createDesktopSpotlight({
    isGateOn: () => experiments.checkFeatureGate(GATE, { disableExposureLog: true }),
    hasAccount: () => hasAccount(status),
    settingsStore: createSpotlightSettingsStore(quickChatFileIn(core.folders.userData), core.crashReports),
    shortcuts: system.shortcuts,
    openWindow: (content) =>
      openQuickChatWindow({
        runtime,
        bridge: appPageBridge,
        background: core.theme.getWindowBackgroundColor(),
        content,
        prepare(window) {
          pages.admit(window, { role: 'quick-chat' });
          guardTambMainWindowNavigation(window.page, core.linksOf(window));
          attachQuitKey(window, core);
        },
      }),
    boundsAtCursor: () => boundsAtCursor(system),
    openAgentChat(agentId) {
      const url = buildTambAgentDeepLinkUrl(agentId);
      if (url !== null) life.raiseLink(url);
    },
    emit: (event, payload) => edge.emit(event, payload),
    clock: core.clock,
  });

  const recorders = new WeakSet<Page>();
  /** A settings page that goes away in the middle of a recording doesn't say so. */
  const watchRecorder = (page: Page) => {
    if (recorders.has(page)) return;
    recorders.add(page);
    onPageReset(page, () => spotlight.setRecording(false));
  };

  const window = <Run>(run: Run) => ({ trust: 'appWindow', run }) as const;
  const edge = serveEdge<typeof quickChatEdge.methods, QuickChatEvents, EdgeSenderFacts, 'appWindow'>(
    quickChatEdge,
    {
      transport: hostInvokeTransport(channels, callerFactsFrom(pages), (channel, payload) =>
        pages.broadcast(channel, payload as Value),
      ),
      trust: {
        appWindow: {
          kind: 'require',
          test: ({ trustedContents }) => trustedContents !== null,
          denial: 'This page may not call the app.',
        },
      },
      handlers: {
        readSettings: window(spotlight.readSettings),
        setEnabled: window(async ({ enabled }, _, { fail }) => {
          const saved = await spotlight.change({ isEnabled: enabled });
          if (!saved) throw fail('quick-chat/not-saved', 'The setting couldn’t be saved.');
          return saved;
        }),
        setShortcut: window(async ({ shortcut }, _, { fail }) => {
          const saved = await spotlight.change({ shortcut });
          if (!saved) throw fail('quick-chat/not-saved', 'The shortcut couldn’t be saved.');
          return saved;
        }),
        setRecording: window(({ isRecording }, { sender }) => {
          watchRecorder(sender);
          spotlight.setRecording(isRecording);
        }),
        setReady: window(({ isReady }) => spotlight.setReady(isReady)),
        setHeight: window(({ height }) => spotlight.setHeight(height)),
        requestDismiss: window(spotlight.requestDismiss),
        dismiss: window(({ presentationId }) => spotlight.dismiss(presentationId)),
        holdOpen: window(spotlight.holdOpen),
        takeFocusBack: window(spotlight.takeFocusBack),
        noteWritten: window(() => {
          // The main window sends it, and nobody has asked to see that one.
          if (!mainWindows.current()) mainWindows.open({ isHidden: true });
        }),
        openChat: window(({ agentId }) => spotlight.openChat(agentId)),
      },
    },
  );

  const revalidate = () =>
    void spotlight
      .revalidate()
      .then(onRevalidated)
      .catch((error: unknown) => reportDesktopEdgeFailure('quick-chat', 'revalidate', error));
  const follow = (next: AuthStatus) => {
    status = next;
    revalidate();
  };
  const stops = [admission.subscribe(follow), experiments.subscribe(revalidate)];
  void admission.getStatus().then(follow);

  return {
    holdsKeys: spotlight.holdsKeys,
    wantsKeys: spotlight.wantsKeys,
    dispose() {
      for (const stop of stops) stop();
      spotlight.dispose();
      edge.dispose();
    },
  };
}
