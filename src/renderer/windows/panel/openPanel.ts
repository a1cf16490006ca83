import { type PanelView, panelEdge, SILENCE } from '../../../contracts/bridges/desktopPanel.ts';
import type { PanelBridge } from '../../../contracts/bridges/smallWindows.ts';
import { createEdgeBridge } from '../../../foundation/edge/edgeBridge.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { pasteIntoPlainField } from '../../chat/composer/intake/pasteIntoPlainField.ts';
import { trackKeyboardNavigation } from '../../platform/behaviours/keyboardNavigation.ts';
import { copyWordsAlone } from '../../platform/clipboard/copyWordsAlone.ts';
import { captureError } from '../../platform/errorReports.ts';
import { catchStrayInput } from '../../platform/stray-input/catchStrayInput.ts';
import { isSendKey } from '../../platform/input/sendKey.ts';
import { showLanguage, texts, translate } from '../../platform/messages/activeCatalog.ts';
import { createArrangement } from './arrangement.ts';
import { createBotMenu } from './botMenu.ts';
import { takeDroppedFiles } from './fileDrop.ts';
import { dragByMark } from './markDrag.ts';
import { createMarkMotion } from './markMotion.ts';
import { reportFailures } from '../reportFailures.ts';
import { text } from './messages.ts';
import { createPanelFiles } from './panelFiles.ts';
import { createPanelWords } from './panelWords.ts';
import { findPanelParts } from './panelParts.ts';
import { drawTalk } from './talkList.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

const openHost = ({ edge }: PanelBridge) => createEdgeBridge(panelEdge, edge);
export type PanelHost = ReturnType<typeof openHost>;

/** Long enough to read a few lines. */
const NEWS_MS = 15_000;
/** Tab at the last control leaves the window too, for a moment. */
const LEAVING_MS = 100;
const COLOR = /^#[0-9a-f]{6}$/;

/** The floating panel: a Bot's mark, and beside it a line to write to it, or what it has said. */
export function openPanel(bridge: PanelBridge): void {
  const host = openHost(bridge);
  reportFailures(host, 'panel');
  catchStrayInput();
  const parts = findPanelParts();
  const { panel, mark, composer, prompt, send, capture, notice } = parts;
  const arrangement = createArrangement(parts, host);
  const news = createTimerSlot();
  const newsTime = createDelayPolicy({ name: 'desktop-panel-news', delayMs: NEWS_MS });
  const leaving = createTimerSlot();
  const leavingTime = createDelayPolicy({ name: 'desktop-panel-leaving', delayMs: LEAVING_MS });
  let view: PanelView | null = null;
  const moveMark = createMarkMotion(parts);
  let talk = SILENCE;
  let open: 'composer' | 'menu' | null = null;
  let isNewsShown = false;
  let isSending = false;
  const words = createPanelWords(prompt, host);

  const fail = (error: unknown) => {
    captureError(error, { area: 'desktop-panel', level: 'warning' });
    say(translate(text.failed));
  };
  const say = (words: string | null) => {
    notice.textContent = words;
    notice.hidden = words === null;
    if (words === null) delete panel.dataset.state;
    else panel.dataset.state = 'failed';
  };
  const refreshControls = () => {
    const hasContent = prompt.value.trim() !== '' || files.staged().length > 0 || files.isStaging();
    send.disabled = !hasContent || isSending;
    prompt.disabled = isSending;
    // While the prompt is sent, no file can be taken back.
    parts.files.ariaBusy = String(isSending);
    parts.files.inert = isSending;
    composer.inert = open !== 'composer';
  };
  const arrange = (options?: { takesFocus: boolean }) => {
    const hasTalk = talk.messages.length > 0 && (open === 'composer' || (open === null && isNewsShown));
    // When nothing else is open, only the latest is news.
    for (const [index, bubble] of [...parts.talk.children].entries())
      (bubble as HTMLElement).hidden = open === null && index < talk.messages.length - 1;
    return arrangement.show({ composer: open === 'composer', menu: open === 'menu', talk: hasTalk }, options);
  };
  const change = async (next: typeof open, { returnsFocus = false } = {}) => {
    if (next === open) return;
    open = next;
    isNewsShown = false;
    // Filled later, its rows would move under the pointer and lose the focus whenever a Bot says something.
    if (open === 'menu' && view) menu.fill(view.bots, view.mount?.agentId ?? null);
    mark.ariaExpanded = String(open === 'composer');
    if (open === 'composer') panel.dataset.expanded = 'true';
    else delete panel.dataset.expanded;
    refreshControls();
    await arrange({ takesFocus: open !== null });
    if (open === 'composer') prompt.focus();
    if (open === 'menu') menu.focusFirst();
    if (open === null && returnsFocus) mark.focus();
  };
  const turnTo = (next: typeof open, options?: { returnsFocus: boolean }) =>
    void change(next, options).catch(fail);

  const files = createPanelFiles({
    list: parts.files,
    host,
    pathOf: bridge.pathOf,
    onChanged: refreshControls,
    onNotice: say,
  });
  const menu = createBotMenu(parts, {
    select: (agentId) => void host.selectBot({ agentId }).catch(fail),
    unmount() {
      words.commit();
      void host.unmount().catch(fail);
    },
    close: () => turnTo(null, { returnsFocus: true }),
  });

  const submit = async () => {
    if (isSending || send.disabled) return;
    isSending = true;
    refreshControls();
    words.commit();
    const agentId = view?.mount?.agentId;
    try {
      // Files that are still on their way go along. If one isn't taken, the user decides what becomes of the rest.
      if (!(await files.whenStaged()) || !agentId || agentId !== view?.mount?.agentId) return;
      const attachments = files.staged();
      await host.submitPrompt({
        agentId,
        prompt: prompt.value.trim(),
        ...(attachments.length > 0 && { attachments: [...attachments] }),
      });
      files.forget(attachments);
      if (agentId !== view?.mount?.agentId) return;
      prompt.value = '';
      say(null);
    } catch (error) {
      captureError(error, { area: 'desktop-panel', level: 'warning' });
      say(translate(text.notSent));
    } finally {
      isSending = false;
      refreshControls();
      if (open === 'composer') prompt.focus();
    }
  };
  const takePicture = async () => {
    const end = await host.capture();
    if (end === 'no-window') say(translate(text.noWindow));
    else if (end === 'failed') say(translate(text.failed));
    else say(null);
    // The composer may have closed when the screen was shown for the choice.
    if (end === 'attached') await change('composer');
    await arrange({ takesFocus: true });
    prompt.focus();
  };

  const showTexts = () => {
    mark.ariaLabel = translate(text.openComposer);
    parts.menu.ariaLabel = translate(text.switchBot);
    parts.files.ariaLabel = translate(text.attachments);
    send.ariaLabel = translate(text.send);
    capture.ariaLabel = translate(text.capture);
    capture.title = `${translate(text.capture)} (Alt+Shift+Space)`;
    parts.unmount.querySelector('span')!.textContent = translate(text.unmount);
  };
  const show = (next: PanelView) => {
    const isOther = next.mount?.agentId !== view?.mount?.agentId;
    if (view && next.language !== view.language) void showLanguage(next.language);
    view = next;
    const { mount, layout, isDark } = next;
    document.documentElement.dataset.theme = isDark ? 'dark' : 'light';
    panel.hidden = mount === null;
    panel.dataset.side = layout.composerSide;
    if (!mount) {
      delete panel.dataset.agentId;
      return turnTo(null);
    }
    if (isOther) {
      say(null);
      words.turnTo(mount.agentId, next.words);
      files.turnTo(mount);
    }
    panel.dataset.agentId = mount.agentId;
    parts['mark-image'].src = mount.markSvgDataUrl;
    prompt.placeholder = mount.name;
    prompt.ariaLabel = mount.name;
    const { fill, text: ink } = mount.userBubble;
    if (COLOR.test(fill)) panel.style.setProperty('--user-fill', fill);
    if (COLOR.test(ink)) panel.style.setProperty('--user-text', ink);
    refreshControls();
    void arrange().catch(fail);
  };
  const showTalk = (next: typeof talk) => {
    talk = next;
    drawTalk(parts.talk, next.messages);
    moveMark(next.motion);
    if (next.isNews && open === null) {
      isNewsShown = true;
      news.arm(
        newsTime.arm(() => {
          news.fired();
          isNewsShown = false;
          void arrange().catch(fail);
        }),
      );
    }
    void arrange().catch(fail);
  };

  dragByMark(mark, host, { root: panel, onFailed: fail });
  takeDroppedFiles(panel, (dropped) => {
    turnTo('composer');
    files.add(dropped).catch(fail);
  });
  mark.addEventListener('click', () => turnTo(open === 'composer' ? null : 'composer'));
  mark.addEventListener('contextmenu', () => turnTo('menu'));
  mark.addEventListener('keydown', ({ key }) => {
    if (key === 'ArrowUp' || key === 'ArrowDown') turnTo('menu');
  });
  parts.talk.addEventListener('click', () => turnTo('composer'));
  composer.addEventListener('submit', (event) => {
    event.preventDefault();
    void submit();
  });
  composer.addEventListener('pointerdown', (event) => {
    if ((event.target as Element).closest('button, textarea, li') || prompt.disabled) return;
    event.preventDefault();
    prompt.focus();
  });
  capture.addEventListener('click', () => void takePicture().catch(fail));
  prompt.addEventListener('input', () => {
    words.noteTyping();
    say(null);
    refreshControls();
  });
  prompt.addEventListener('paste', (event) =>
    pasteIntoPlainField(event, (pasted) => void files.add(pasted).catch(fail)),
  );
  prompt.addEventListener('keydown', (event) => {
    if (!isSendKey(event)) return;
    event.preventDefault();
    void submit();
  });
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !isComposingKey(event) && open !== null)
      turnTo(null, { returnsFocus: true });
    if (event.code === 'Space' && event.altKey && event.shiftKey && open === 'composer') {
      event.preventDefault();
      void takePicture().catch(fail);
    }
  });
  addEventListener('blur', () => {
    // Whoever quits the app in another window has just left this one.
    words.commit();
    leaving.arm(
      leavingTime.arm(() => {
        leaving.fired();
        if (document.hasFocus()) return;
        const isEmpty = prompt.value.trim() === '' && files.staged().length === 0 && !files.isStaging();
        if (open === 'menu' || (open === 'composer' && isEmpty && !prompt.disabled)) turnTo(null);
      }),
    );
  });

  trackKeyboardNavigation(document);
  copyWordsAlone(document);

  host.subscribe({
    'panel-changed': show,
    'talk-changed': showTalk,
    'file-captured': files.addHosted,
  });
  const begin = async () => {
    const first = await host.readPanel();
    await Promise.all([showLanguage(first.language), document.fonts.ready]);
    showTexts();
    texts.subscribe(() => {
      showTexts();
      drawTalk(parts.talk, talk.messages);
    });
    // What has changed meanwhile is newer.
    if (!view) show(first);
    showTalk(await host.readTalk());
  };
  begin().catch(fail);
}
