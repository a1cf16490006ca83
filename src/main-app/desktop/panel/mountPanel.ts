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
import { PANEL_MARK_SIZE } from '../../../contracts/bridges/panelMeasures.ts';
import type { MountableBot, SubmittedPrompt } from '../../../contracts/host/desktopMount.ts';
import type { Sender } from '../../../desktop-runtime/contract/channels.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { serveEdge } from '../../../foundation/edge/serveEdge.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { hostInvokeTransport } from '../../main-edge/hostInvokeTransport.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { StagingFolder } from '../../library-and-media/attachments/staging/stagingFolder.ts';
import { capturePageFailure } from '../../telemetry/pageFailure.ts';
import type { ScreenCaptureService } from '../capture/screenCapture.ts';
import { isPageOf, openFloatingWindow } from '../windows/floatingWindow.ts';
import type { PanelGeometry } from './panelGeometry.ts';
import type { PanelPointerResend } from './pointerResend.ts';
import { createStagedFiles } from './stagedFiles.ts';

export interface PanelShown {
  bot: MountableBot;
  /** The photo that stands in for the drawing. */
  photoUrl: string | null;
  bots: readonly MountableBot[];
}

export interface DesktopMountPanel {
  /** Null takes the panel away. */
  show(shown: PanelShown | null): void;
  sayTalk(talk: PanelTalk): void;
  /** The panel stands where there is other room around it. */
  noteLayout(): void;
  /** Whether files stand in it, which would go with the app. */
  holdsFiles(): boolean;
  /** False when no Bot is mounted. */
  attach(name: string, bytes: Uint8Array): Promise<boolean>;
  dispose(): void;
}

export interface DesktopMountPanelDeps {
  core: Pick<HostCore, 'runtime' | 'theme' | 'language' | 'clock' | 'crashReports'>;
  geometry: PanelGeometry;
  pointer: Pick<PanelPointerResend, 'noteInput'>;
  staging: Pick<StagingFolder, 'stageBytes' | 'stageFromPath' | 'discard' | 'showImage'>;
  /** What the signed-in user has written to each Bot and not sent. */
  words: {
    load(): Promise<void>;
    read(agentId: string): string;
    keep(agentId: string, words: string): Promise<void>;
  };
  /** Resolves when the prompt is safe. */
  submit(prompt: Omit<SubmittedPrompt, 'id' | 'accountSlot'>): Promise<void>;
  capture: ScreenCaptureService['capture'];
  mount(agentId: string | null): void;
}

/** A page that dies again so soon isn't opened once more. */
const LEAST_LIFE_MS = 10_000;

/** The window in which a Bot stands on the desktop. */
export function createDesktopMountPanel(deps: DesktopMountPanelDeps): DesktopMountPanel {
  const { core, geometry, pointer, staging, words, submit, capture, mount } = deps;
  const { runtime, theme, language, clock } = core;
  const staged = createStagedFiles();
  let panel: { window: AppWindow; isDrawn: boolean } | null = null;
  let shown: PanelShown | null = null;
  let talk = SILENCE;
  /** Rises when the panel is opened or taken away, which makes an earlier opening void. */
  let opening = 0;

  const view = (): PanelView => ({
    mount: shown && { ...looksOf(shown.bot, shown.photoUrl), userBubble: shown.bot.userBubble },
    bots: shown?.bots.map((bot) => looksOf(bot, bot === shown?.bot ? shown.photoUrl : null)) ?? [],
    layout: geometry.layout(),
    isDark: runtime.system.theme.isDark(),
    language: language.getState().resolved,
    words: shown ? words.read(shown.bot.agentId) : '',
  });
  const current = () => {
    if (!panel || panel.window.isGone) throw new Error('the panel is gone');
    return panel;
  };

  /** The tiles of these files have gone with their page. */
  const drop = (paths: readonly string[]) => {
    for (const path of paths) {
      staged.drop(path);
      staging
        .discard(path)
        .catch((error: unknown) => reportDesktopEdgeFailure('desktop-mount', 'discard', error));
    }
  };
  const open = async () => {
    opening += 1;
    const turn = opening;
    const [content] = await Promise.all([geometry.load(), words.load()]);
    if (turn !== opening) return;
    const window = openFloatingWindow(runtime, {
      document: 'panel',
      bridge: panelPageBridge,
      background: theme.getWindowBackgroundColor(),
      content,
      level: 'floating',
      minimum: { width: PANEL_MARK_SIZE, height: PANEL_MARK_SIZE },
      onLoadFailed(error) {
        if (panel?.window === window) reportDesktopEdgeFailure('desktop-mount', 'panel-load', error);
      },
    });
    const openedAtMs = clock.now();
    panel = { window, isDrawn: false };
    const isCurrent = () => panel?.window === window;
    window.page.onInput(pointer.noteInput);
    // Only the user asks, by a key of the window manager. Otherwise the Bot would be back after the next start.
    window.onCloseAsked((ask) => {
      ask.refuse();
      mount(null);
    });
    window.on('closed', () => {
      if (isCurrent()) panel = null;
    });
    window.page.onProcessGone(() => {
      if (!isCurrent()) return;
      panel = null;
      drop(staged.paths());
      window.destroy();
      if (clock.now() - openedAtMs > LEAST_LIFE_MS) start();
    });
  };
  const start = () =>
    void open().catch((error: unknown) => reportDesktopEdgeFailure('desktop-mount', 'open', error));
  const end = () => {
    opening += 1;
    drop(staged.paths());
    panel?.window.destroy();
    panel = null;
  };

  const send = async (prompt: string, attachments: readonly StagedFile[]) => {
    const { agentId } = shown!.bot;
    const { window } = current();
    try {
      await submit({ agentId, prompt, attachments: [...attachments], writtenAtMs: clock.now() });
    } catch (error) {
      staged.giveBack(attachments);
      if (panel?.window !== window) drop(attachments.map(({ path }) => path));
      throw error;
    }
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
      readTalk: byPanel(() => talk),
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
      submitPrompt: byPanel(async ({ prompt, attachments = [] }, _, { fail }) => {
        const words = prompt.trim();
        if (!shown) throw fail('desktop-mount/not-mounted', 'submitPrompt');
        if (words === '' && attachments.length === 0)
          throw fail('desktop-mount/nothing-to-send', 'submitPrompt');
        if (!staged.take(attachments)) throw fail('desktop-mount/not-staged', 'submitPrompt');
        await send(words, attachments);
      }),
      keepWords: byPanel(({ agentId, words: kept }) => words.keep(agentId, kept)),
      selectBot: byPanel(({ agentId }) => mount(agentId)),
      unmount: byPanel(() => mount(null)),
      stagePath: byPanel(async ({ filename, sourcePath }) =>
        staged.note(await staging.stageFromPath(filename, sourcePath)),
      ),
      stageBytes: byPanel(async ({ filename, bytes }) =>
        staged.note(await staging.stageBytes(filename, bytes)),
      ),
      discardFile: byPanel(async ({ path }) => {
        if (!staged.has(path)) return;
        staged.drop(path);
        await staging.discard(path);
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
      shown = next;
      if (isOther) talk = SILENCE;
      if (!next) return end();
      if (!panel) return start();
      edge.emit('panel-changed', view());
      if (isOther) edge.emit('talk-changed', talk);
    },
    sayTalk(next) {
      talk = next;
      edge.emit('talk-changed', next);
    },
    noteLayout: () => edge.emit('panel-changed', view()),
    holdsFiles: () => staged.paths().length > 0,
    async attach(name, bytes) {
      if (!shown || !panel) return false;
      const { window } = panel;
      const result = staged.note(await staging.stageBytes(name, bytes));
      if (!result.ok) throw new Error(`the picture can't be staged: ${result.reason}`);
      const { path } = result;
      const image = await staging.showImage(path, 'preview');
      // The panel that stands there now may be of another account.
      if (panel?.window !== window) {
        staged.drop(path);
        await staging.discard(path);
        return false;
      }
      const file: PanelCapture = { path, name, size: bytes.length, previewUrl: image?.dataUrl ?? '' };
      edge.emit('file-captured', file);
      return true;
    },
    dispose() {
      for (const stop of stops) stop();
      edge.dispose();
    },
  };
}

const looksOf = (
  { agentId, name, isServerHosted, markSvgDataUrl }: MountableBot,
  photoUrl: string | null,
) => ({
  agentId,
  name,
  isServerHosted,
  markSvgDataUrl: photoUrl ?? markSvgDataUrl,
});
