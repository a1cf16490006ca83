import { stat } from 'node:fs/promises';
import panelPageBridge from '../../../bridges/panelPage.ts?script';
import {
  type PanelCapture,
  type PanelEvents,
  type PanelTalk,
  type PanelView,
  panelEdge,
  SILENCE,
  type StagedFile,
} from '../../../contracts/bridges/desktopPanel.ts';
import type { StagingResult } from '../../../contracts/host/attachments.ts';
import type { MountableBot, SubmittedPrompt } from '../../../contracts/host/desktopMount.ts';
import type { Sender } from '../../../desktop-runtime/contract/channels.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { serveEdge } from '../../../foundation/edge/serveEdge.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createRunCount } from '../../../foundation/tasks/runCount.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { hostInvokeTransport } from '../../main-edge/hostInvokeTransport.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { StagingFolder } from '../../library-and-media/attachments/staging/stagingFolder.ts';
import { capturePageFailure } from '../../telemetry/pageFailure.ts';
import type { ScreenCaptureService } from '../capture/screenCapture.ts';
import { isPageOf, openFloatingWindow } from '../windows/floatingWindow.ts';
import { attachQuitKey } from '../windows/quitKey.ts';
import type { DraftFile, DraftOwner, PanelDrafts } from './panelDrafts.ts';
import type { PanelGeometry } from './panelGeometry.ts';
import type { PanelPointerResend } from './pointerResend.ts';

export interface PanelShown {
  accountSlot: string;
  bot: MountableBot;
  /** The photo that stands in for the drawing. */
  photoUrl: string | null;
  bots: readonly MountableBot[];
}

export interface DesktopMountPanel {
  /** Null takes the panel away. */
  show(shown: PanelShown | null): void;
  sayTalk(talk: PanelTalk): void;
  /** The room around the panel has changed. */
  noteLayout(): void;
  /** Whether files are on their way into the panel, which would be lost if the app ended. */
  isTakingFiles(): boolean;
  /** False when no Bot is mounted. */
  attach(name: string, bytes: Uint8Array): Promise<boolean>;
  dispose(): void;
}

export interface DesktopMountPanelDeps {
  core: Pick<HostCore, 'runtime' | 'theme' | 'language' | 'clock' | 'crashReports' | 'quitCauses'>;
  geometry: PanelGeometry;
  pointer: Pick<PanelPointerResend, 'noteInput'>;
  staging: Pick<StagingFolder, 'stageBytes' | 'stageFromPath' | 'discard' | 'showImage'>;
  drafts: PanelDrafts;
  /** Resolves when the prompt is safe. */
  submit(prompt: Omit<SubmittedPrompt, 'id'>): Promise<void>;
  capture: ScreenCaptureService['capture'];
  mount(agentId: string | null): void;
}

interface OpenPanel {
  window: AppWindow;
  isDrawn: boolean;
  /** The page has drawn its Bot, and takes files for it. */
  takesFiles: boolean;
  /** The files that the page has. */
  files: Set<string>;
}

/** A page that dies again so soon isn't opened once more. */
const LEAST_LIFE_MS = 10_000;
/** After a pause this long, the user has seen what became of the panel. */
const TYPING_PAUSE_MS = 1500;

/** The window in which a Bot stands on the desktop. */
export function createDesktopMountPanel(deps: DesktopMountPanelDeps): DesktopMountPanel {
  const { core, geometry, pointer, staging, drafts, submit, capture, mount } = deps;
  const { runtime, theme, language, clock } = core;
  const arrivals = createRunCount();
  const handing = createTaskQueue();
  let panel: OpenPanel | null = null;
  let shown: PanelShown | null = null;
  let talk = SILENCE;
  /** Rises when the panel is opened or taken away, which makes an earlier opening void. */
  let opening = 0;
  let isTyping = false;
  const typing = createTimerSlot();
  const typingPause = createDelayPolicy({
    name: 'desktop-panel-typing-pause',
    delayMs: TYPING_PAUSE_MS,
    clock,
  });

  const view = (): PanelView => ({
    mount: shown && { ...looksOf(shown.bot, shown.photoUrl), userBubble: shown.bot.userBubble },
    bots: shown?.bots.map((bot) => looksOf(bot, bot === shown?.bot ? shown.photoUrl : null)) ?? [],
    layout: geometry.layout(),
    isDark: runtime.system.theme.isDark(),
    language: language.getState().resolved,
    words: shown ? drafts.readWords(ownerOf(shown)) : '',
  });
  const current = () => {
    if (!panel || panel.window.isGone) throw new Error('the panel is gone');
    return panel;
  };

  const handFile = async (to: OpenPanel, owner: DraftOwner, { path, name }: DraftFile) => {
    const size = await stat(path).then(
      (facts) => facts.size,
      (error: unknown) => {
        if (!isMissingPathError(error)) throw error;
      },
    );
    // Staged files aren't kept for ever.
    if (size === undefined) {
      await drafts.removeFile(owner.accountSlot, path);
      return;
    }
    const image = fileKindOf(name) === 'image' ? await staging.showImage(path, 'preview') : null;
    if (panel !== to || !shown || !structuralEquals(ownerOf(shown), owner)) return;
    const file: PanelCapture = { path, name, size, previewUrl: image?.dataUrl ?? '' };
    to.files.add(path);
    edge.emit('file-captured', file);
  };
  /** Gives the page those files of its Bot that it doesn't have: captured ones, and what an earlier page has left. */
  const handFiles = () =>
    handing.run(async () => {
      if (!shown || !panel?.takesFiles) return;
      const [to, owner] = [panel, ownerOf(shown)];
      for (const file of drafts.readFiles(owner)) {
        if (to.files.has(file.path)) continue;
        await handFile(to, owner, file).catch((error: unknown) =>
          reportDesktopEdgeFailure('desktop-mount', 'hand-file', error),
        );
      }
    });
  /** The file belongs to that Bot, whatever becomes of the panel meanwhile. */
  const take = (owner: DraftOwner, name: string, stage: () => Promise<StagingResult>, by: OpenPanel | null) =>
    arrivals.run(async () => {
      const result = await stage();
      if (!result.ok) return result;
      by?.files.add(result.path);
      await drafts.keepFile(owner, { path: result.path, name });
      if (panel !== by) await handFiles();
      return result;
    });
  const takeFromPage = (agentId: string, name: string, stage: () => Promise<StagingResult>) =>
    take({ accountSlot: shown!.accountSlot, agentId }, name, stage, panel);

  const open = async () => {
    opening += 1;
    const turn = opening;
    const [content] = await Promise.all([geometry.load(), drafts.load()]);
    if (turn !== opening) return;
    const window = openFloatingWindow(runtime, {
      document: 'panel',
      bridge: panelPageBridge,
      background: theme.getWindowBackgroundColor(),
      content,
      level: 'floating',
      onLoadFailed(error) {
        if (panel?.window === window) reportDesktopEdgeFailure('desktop-mount', 'panel-load', error);
      },
    });
    attachQuitKey(window, core);
    const openedAtMs = clock.now();
    panel = { window, isDrawn: false, takesFiles: false, files: new Set() };
    const isCurrent = () => panel?.window === window;
    window.page.onInput((input) => {
      pointer.noteInput(input);
      if (input.kind === 'key' && isCurrent()) noteTyping();
    });
    window.on('blurred', () => {
      if (isCurrent()) endTyping();
    });
    // Only the user asks for this, by a key of the window manager. If the window just closed, the Bot would be back
    // after the next start.
    window.onCloseAsked((ask) => {
      ask.refuse();
      unmount();
    });
    window.on('closed', () => {
      if (isCurrent()) panel = null;
    });
    window.page.onProcessGone(() => {
      if (!isCurrent()) return;
      panel = null;
      window.destroy();
      if (clock.now() - openedAtMs > LEAST_LIFE_MS) start();
    });
  };
  const start = () =>
    void open().catch((error: unknown) => reportDesktopEdgeFailure('desktop-mount', 'open', error));
  const end = () => {
    opening += 1;
    typing.clear();
    isTyping = false;
    panel?.window.destroy();
    panel = null;
  };
  const endTyping = () => {
    typing.clear();
    isTyping = false;
    if (!shown) end();
  };
  const noteTyping = () => {
    isTyping = true;
    typing.arm(typingPause.arm(endTyping));
  };
  const unmount = () => {
    endTyping();
    mount(null);
  };

  const send = async (owner: DraftOwner, prompt: string, attachments: readonly StagedFile[]) => {
    const paths = attachments.map(({ path }) => path);
    try {
      await submit({ ...owner, prompt, attachments: [...attachments], writtenAtMs: clock.now() });
    } catch (error) {
      drafts.giveBack(paths);
      void handFiles();
      throw error;
    }
    await drafts.noteSent(owner, paths);
  };

  const byPanel = <Run>(run: Run) => ({ trust: 'panel', run }) as const;
  const edge = serveEdge<typeof panelEdge.methods, PanelEvents, Sender, 'panel'>(panelEdge, {
    transport: hostInvokeTransport(
      runtime.channels,
      (from) => from,
      (channel, payload) => panel && runtime.channels.tell(panel.window.page, channel, payload as Value),
    ),
    trust: {
      panel: {
        kind: 'require',
        test: (from) => isPageOf(panel?.window, from),
        denial: 'Only the floating panel may ask for this.',
      },
    },
    handlers: {
      readPanel: byPanel(view),
      // The last call that a page makes before it is ready.
      readTalk: byPanel(() => {
        current().takesFiles = true;
        void handFiles();
        return talk;
      }),
      movePanel: byPanel(({ dx, dy }) => geometry.move(current().window, { x: dx, y: dy })),
      endPanelMove: byPanel(geometry.endMove),
      planMenu: byPanel(geometry.planMenu),
      showPieces: byPanel(({ pieces, takesFocus }) => {
        const shownPanel = current();
        const { window } = shownPanel;
        geometry.show(window, pieces);
        if (!shownPanel.isDrawn) window.show({ activate: false });
        shownPanel.isDrawn = true;
        if (takesFocus) window.focus();
      }),
      submitPrompt: byPanel(async ({ agentId, prompt, attachments = [] }, _, { fail }) => {
        const words = prompt.trim();
        if (!shown) throw fail('desktop-mount/not-mounted', 'submitPrompt');
        if (words === '' && attachments.length === 0)
          throw fail('desktop-mount/nothing-to-send', 'submitPrompt');
        const owner = { accountSlot: shown.accountSlot, agentId };
        const paths = attachments.map(({ path }) => path);
        if (!drafts.takeFiles(owner.accountSlot, paths))
          throw fail('desktop-mount/not-staged', 'submitPrompt');
        await send(owner, words, attachments);
      }),
      keepWords: byPanel(async ({ agentId, words }) => {
        if (shown) await drafts.keepWords({ accountSlot: shown.accountSlot, agentId }, words);
      }),
      selectBot: byPanel(({ agentId }) => mount(agentId)),
      unmount: byPanel(unmount),
      stagePath: byPanel(({ agentId, filename, sourcePath }) =>
        takeFromPage(agentId, filename, () => staging.stageFromPath(filename, sourcePath)),
      ),
      stageBytes: byPanel(({ agentId, filename, bytes }) =>
        takeFromPage(agentId, filename, () => staging.stageBytes(filename, bytes)),
      ),
      discardFile: byPanel(async ({ path }) => {
        if (shown && (await drafts.removeFile(shown.accountSlot, path))) await staging.discard(path);
      }),
      capture: byPanel(async () => {
        const outcome = await capture();
        if (outcome.kind === 'attached' || outcome.kind === 'cancelled') return outcome.kind;
        return outcome.kind === 'failed' && outcome.reason === 'unsupported' ? 'no-window' : 'failed';
      }),
      reportFailure: byPanel((failure) => capturePageFailure(core.crashReports, failure)),
    },
  });

  const stops = [
    runtime.system.displays.onChanged(() => {
      if (panel?.isDrawn) geometry.reclamp(panel.window);
    }),
    runtime.system.theme.onChanged(() => edge.emit('panel-changed', view())),
    language.onChanged(() => edge.emit('panel-changed', view())),
  ];

  return {
    show(next) {
      if (structuralEquals(next, shown)) return;
      const isOther = next?.bot.agentId !== shown?.bot.agentId;
      // A page that was kept only for the last keys may have another account's files.
      if (!shown) end();
      shown = next;
      if (isOther) talk = SILENCE;
      // The Bot may have been deleted elsewhere. If the panel closed now, the next keys would go to another window, and
      // Enter would send them there.
      if (!next) return isTyping ? edge.emit('panel-changed', view()) : end();
      if (!panel) return start();
      edge.emit('panel-changed', view());
      if (!isOther) return;
      edge.emit('talk-changed', talk);
      void handFiles();
    },
    sayTalk(next) {
      talk = next;
      edge.emit('talk-changed', next);
    },
    noteLayout: () => edge.emit('panel-changed', view()),
    isTakingFiles: arrivals.isRunning,
    async attach(name, bytes) {
      if (!shown || !panel) return false;
      const result = await take(ownerOf(shown), name, () => staging.stageBytes(name, bytes), null);
      if (!result.ok) throw new Error(`the picture can't be staged: ${result.reason}`);
      return true;
    },
    dispose() {
      for (const stop of stops) stop();
      typing.dispose();
      edge.dispose();
    },
  };
}

const ownerOf = ({ accountSlot, bot: { agentId } }: PanelShown): DraftOwner => ({ accountSlot, agentId });

const looksOf = (
  { agentId, name, isServerHosted, markSvgDataUrl }: MountableBot,
  photoUrl: string | null,
) => ({
  agentId,
  name,
  isServerHosted,
  markSvgDataUrl: photoUrl ?? markSvgDataUrl,
});
