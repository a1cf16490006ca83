import { join } from 'node:path';
import type { PanelTalk } from '../../../contracts/bridges/desktopPanel.ts';
import type {
  DesktopMount,
  MountableBot,
  PanelHistoryMessage,
} from '../../../contracts/host/desktopMount.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { dataUrlOf } from '../../library-and-media/renditions/attachmentImages.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { AccountAdmission } from '../../accounts/accountAdmission.ts';
import type { AccountTracker } from '../../accounts/accountTracker.ts';
import type { ExperimentsService } from '../../accounts/experiments/experimentsService.ts';
import type { AttachmentsArea } from '../../library-and-media/attachments/area.ts';
import { createScreenCaptureService, type ScreenCaptureService } from '../capture/screenCapture.ts';
import type { RosterPhotos } from '../rosterPhotos.ts';
import { createMainPageBinding } from './mainPageBinding.ts';
import { createDesktopMountPanel } from './mountPanel.ts';
import { createPanelDrafts } from './panelDrafts.ts';
import { createPanelGeometry } from './panelGeometry.ts';
import { createPanelPositionStore } from './savedPanelPlace.ts';
import { createPanelPointerResend } from './pointerResend.ts';
import { createPromptHandOff, type PromptHandOff } from './promptHandOff.ts';

export interface DesktopMountDeps {
  core: HostCore;
  admission: Pick<AccountAdmission, 'getStatus'>;
  tracker: Pick<AccountTracker, 'follow'>;
  experiments: Pick<ExperimentsService, 'checkFeatureGate' | 'subscribe'>;
  staging: AttachmentsArea['staging'];
  rosterPhotos: Pick<RosterPhotos, 'load'>;
  /** The user has taken the Bot off the desktop. */
  onUnmounted(): void;
  /** It has gone for another reason, such as a sign-out. */
  onGone(): void;
}

export interface MountedDesktop extends Pick<PromptHandOff, 'settle'>, Pick<ScreenCaptureService, 'capture'> {
  isMounted(): boolean;
  /** Whether a Bot will be on the desktop as soon as the main window's page has told of it. */
  isExpected(): boolean;
  isTakingFiles(): boolean;
  /** The main window's page listens from now on. */
  follow(): Promise<DesktopMount>;
  mount(agentId: string | null): void;
  shareBots(accountSlot: string, bots: readonly MountableBot[]): void;
  shareTalk(agentId: string, talk: Omit<PanelTalk, 'isNews'>): void;
  dispose(): void;
}

const GATE = 'tamb_desktop_mount';

/** Which Bot stands on the desktop, and what goes between it and the main window. */
export function createMountedDesktop(deps: DesktopMountDeps): MountedDesktop {
  const { core, experiments, staging, rosterPhotos } = deps;
  const { runtime, settings, mainWindows, clock } = core;
  const { displays } = runtime.system;
  let slot: string | null = null;
  let bots: readonly MountableBot[] = [];
  let talked: readonly PanelHistoryMessage[] = [];
  let told: DesktopMount | null = null;
  let isMounted = false;
  let sinceMs = clock.now();
  const photos = new Map<string, string | null>();

  /** Learnt from any window, since there may be none later. */
  let canFloat = false;
  const isSupported = () => {
    canFloat ||= mainWindows.current()?.floating !== undefined;
    return canFloat && slot !== null;
  };
  // The page that offers it logs the exposure.
  const isAvailable = () => isSupported() && experiments.checkFeatureGate(GATE, { disableExposureLog: true });
  const state = (): DesktopMount => ({
    isSupported: isSupported(),
    isAvailable: isAvailable(),
    agentId: slot === null ? null : settings.getMountedAgentId(),
    sinceMs,
  });

  const mainPage = createMainPageBinding(mainWindows.current);
  const handOff = createPromptHandOff({
    clock,
    bring(prompt) {
      const main = mainPage.bound();
      if (main) core.emitToPage(main.page, 'prompt-submitted', prompt);
      // Nobody has asked to see it.
      else if (!mainWindows.current()) mainWindows.open({ isHidden: true });
    },
  });

  const pointer = createPanelPointerResend(displays.cursor);
  const geometry = createPanelGeometry({
    screen: {
      workAreas: () => displays.all().map(({ workArea }) => workArea),
      primaryWorkArea: () => displays.primary().workArea,
    },
    positions: createPanelPositionStore(
      join(core.folders.userData, 'panel-position.json'),
      core.crashReports,
    ),
    pointer,
    onLayoutChanged: () => panel.noteLayout(),
  });
  const capture = createScreenCaptureService({
    core,
    isEnabled: isAvailable,
    attach: (name, bytes) => panel.attach(name, bytes),
  });

  const loadPhoto = async (key: string) => {
    photos.set(key, null);
    const bytes = await rosterPhotos.load(key);
    const mime = bytes && sniffImageMime(bytes);
    if (!mime) return;
    photos.set(key, dataUrlOf(mime, bytes));
    refresh();
  };
  const photoOf = ({ photo }: MountableBot) => {
    if (photo === undefined) return null;
    if (!photos.has(photo))
      loadPhoto(photo).catch((error: unknown) => reportDesktopEdgeFailure('desktop-mount', 'photo', error));
    return photos.get(photo) ?? null;
  };
  const refresh = () => {
    const now = state();
    const bot = now.isAvailable && bots.find(({ agentId }) => agentId === now.agentId);
    panel.show(bot && slot !== null ? { accountSlot: slot, bot, photoUrl: photoOf(bot), bots } : null);
    if (!bot) capture.cancel();
    if (isMounted && !bot) deps.onGone();
    isMounted = Boolean(bot);
    if (structuralEquals(now, told)) return;
    told = now;
    const main = mainPage.bound();
    if (main) core.emitToPage(main.page, 'desktop-mount-changed', now);
  };
  const mount = (agentId: string | null) => {
    skipRefusedSettingsWrite(() => settings.setMountedAgentId(agentId), 'desktop-mount');
    talked = [];
    sinceMs = clock.now();
    refresh();
    if (agentId === null) deps.onUnmounted();
  };
  const panel = createDesktopMountPanel({
    core,
    geometry,
    pointer,
    staging,
    drafts: createPanelDrafts(join(core.folders.userData, 'panel-words.json'), core.crashReports),
    capture: capture.capture,
    mount,
    submit: handOff.submit,
  });

  const stops = [
    deps.tracker.follow((account) => {
      slot = account?.slot ?? null;
      // The next account's page tells of its own Bots.
      bots = [];
      talked = [];
      refresh();
    }),
    experiments.subscribe(refresh),
  ];
  const isKnown = deps.admission.getStatus();

  return {
    async follow() {
      await isKnown;
      mainPage.bind();
      handOff.repeat();
      told = state();
      return told;
    },
    isMounted: () => isMounted,
    isExpected() {
      const { isAvailable: mayStand, agentId } = state();
      return mayStand && agentId !== null && bots.length === 0;
    },
    isTakingFiles: panel.isTakingFiles,
    mount,
    shareBots(accountSlot, shared) {
      if (accountSlot !== slot) return;
      bots = shared;
      refresh();
    },
    shareTalk(agentId, { messages, motion }) {
      if (agentId !== state().agentId) return;
      const last = messages.at(-1);
      const isNew =
        last?.from === 'bot' && !talked.some(({ id, text }) => id === last.id && text === last.text);
      talked = messages;
      panel.sayTalk({
        messages,
        motion,
        isNews: isNew && mainWindows.current()?.state.isFocused !== true,
      });
    },
    settle: handOff.settle,
    capture: capture.capture,
    dispose() {
      for (const stop of stops) stop();
      mainPage.release();
      panel.dispose();
    },
  };
}
