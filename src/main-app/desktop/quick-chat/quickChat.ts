import type { QuickChatEvents, QuickChatSnapshot } from '../../../contracts/bridges/quickChat.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { isGlobalShortcut } from '../../../foundation/model/settings/globalShortcut.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { LINE_HEIGHT, shapeOf } from './quickChatWindow.ts';
import type { SpotlightSettings, SpotlightSettingsStore } from './quickChatSettings.ts';

export interface DesktopSpotlightDeps {
  isGateOn(): boolean;
  /** Whether there is an account whose main Bot could be written to. */
  hasAccount(): boolean;
  settingsStore: SpotlightSettingsStore;
  shortcuts: System['shortcuts'];
  openWindow(content: Rect): AppWindow;
  boundsAtCursor(): Rect;
  openAgentChat(agentId: string): void;
  emit<Event extends keyof QuickChatEvents>(event: Event, payload: QuickChatEvents[Event]): void;
  clock: Clock;
}

export interface DesktopSpotlight {
  /** Whether the keys that bring up the window are really held. */
  holdsKeys(): boolean;
  /** Whether it is switched on, and may hold them in a moment. */
  wantsKeys(): boolean;
  /** Takes or releases the keys, as gate, account and settings want it. */
  revalidate(): Promise<void>;
  readSettings(): Promise<QuickChatSnapshot>;
  /** Answers null when it can't be saved, and everything stays as it was. */
  change(change: Partial<SpotlightSettings>): Promise<QuickChatSnapshot | null>;
  setRecording(isRecording: boolean): void;
  setReady(isReady: boolean): void;
  setHeight(height: number): void;
  requestDismiss(): void;
  dismiss(presentationId: number): void;
  holdOpen(): void;
  takeFocusBack(): void;
  openChat(agentId: string): void;
  dispose(): void;
}

/** A page that hangs must not stay above all that the user does. */
const DISMISSAL_MS = 1000;
/** For this long after a dialog's end, a window manager may still turn to another application. */
const FOCUS_RETURN_MS = 1000;

/** The small window over any application, in which the user writes to their main Bot. */
export function createDesktopSpotlight(deps: DesktopSpotlightDeps): DesktopSpotlight {
  const { settingsStore, shortcuts, openWindow, boundsAtCursor, emit, clock } = deps;
  const turns = createTaskQueue();
  let settings: SpotlightSettings | null = null;
  let isRecording = false;
  let isTaken = false;
  let heldKeys: string | null = null;
  let told: QuickChatSnapshot | null = null;

  let window: AppWindow | null = null;
  let isReady = false;
  let presentation = { id: 0, isShown: false };
  let staysOpen = false;
  let height = LINE_HEIGHT;
  /** Where the window was last put. */
  let place: Rect | null = null;
  const dismissal = createDelayPolicy({ name: 'tamb-quick-chat-dismissal', delayMs: DISMISSAL_MS, clock });
  const hanging = createTimerSlot();
  const focusReturn = createDelayPolicy({
    name: 'tamb-quick-chat-focus-return',
    delayMs: FOCUS_RETURN_MS,
    clock,
  });
  let returning: Handle | null = null;
  const endFocusReturn = () => {
    returning?.dispose();
    returning = null;
    // While a dialog has the focus, the page still counts as focused, and hears nothing if another application gets it.
    if (presentation.isShown) window?.focus();
  };

  const isAvailable = () => shortcuts !== undefined && deps.isGateOn() && deps.hasAccount();
  const snapshot = async (): Promise<QuickChatSnapshot> => ({
    isAvailable: isAvailable(),
    isUnsupported: shortcuts === undefined && deps.isGateOn(),
    settings: (settings ??= await settingsStore.load()),
    isShortcutTaken: isTaken,
  });

  const hide = () => {
    hanging.clear();
    if (!presentation.isShown) return;
    presentation = { ...presentation, isShown: false };
    window?.hide();
  };
  const askToDismiss = () => {
    if (!presentation.isShown) return;
    emit('dismiss-requested', { presentationId: presentation.id });
    hanging.arm(dismissal.arm(hide));
  };
  const tellPresented = () => {
    if (isReady && presentation.isShown) emit('presented', { presentationId: presentation.id });
  };
  /** Opens the window out of sight, long before it is needed: the user types as soon as they have pressed the keys. */
  const open = () => {
    const opened = openWindow(boundsAtCursor());
    window = opened;
    isReady = false;
    const forget = () => {
      window = null;
      isReady = false;
      presentation = { ...presentation, isShown: false };
      hanging.clear();
    };
    // Alt+F4 only dismisses the window. A new one would take seconds to come, and lose what is typed after the next
    // press of the keys.
    opened.onCloseAsked((ask) => {
      if (!presentation.isShown) return;
      ask.refuse();
      askToDismiss();
    });
    opened.on('closed', () => {
      if (window !== opened) return;
      forget();
      // Alt+F4 may close the window while it opens: the browser shows it for a moment, and its page can't ask yet.
      void revalidate();
    });
    // The next press of the keys opens another.
    opened.page.onProcessGone(() => {
      forget();
      opened.destroy();
    });
    opened.on('focused', () => (staysOpen = false));
    opened.on('blurred', () => {
      if (returning) return endFocusReturn();
      if (isReady && !staysOpen) askToDismiss();
    });
    return opened;
  };
  const present = () => {
    if (presentation.isShown && window?.state.isFocused) return askToDismiss();
    hanging.clear();
    staysOpen = false;
    presentation = { id: presentation.id + 1, isShown: true };
    const shown = window ?? open();
    place = { ...boundsAtCursor(), height };
    shown.setContent(place);
    shown.show();
    tellPresented();
  };

  const holdKeys = async () => {
    const { isEnabled, shortcut } = (settings ??= await settingsStore.load());
    const wanted = isAvailable() && isEnabled && !isRecording ? shortcut : null;
    // The user types as soon as they have pressed the keys, so the page has to be there first. Once it is ready, this
    // runs again.
    if (wanted !== null && !window) open();
    if (wanted === heldKeys) return;
    if (heldKeys !== null) shortcuts?.drop(heldKeys);
    heldKeys = null;
    if (wanted !== null) {
      if (!isReady) return;
      heldKeys = (await shortcuts?.take(wanted, present)) ? wanted : null;
    }
    // While the user records a new shortcut, what was known of the old one still holds.
    if (!isRecording) isTaken = wanted !== heldKeys;
  };
  const revalidate = () =>
    turns.run(async () => {
      await holdKeys();
      if (!isAvailable()) hide();
      const now = await snapshot();
      if (structuralEquals(now, told)) return;
      told = now;
      emit('settings-changed', now);
    });

  return {
    holdsKeys: () => heldKeys !== null,
    wantsKeys: () => !settings || (isAvailable() && settings.isEnabled && !isTaken),
    revalidate,
    readSettings: () => turns.run(snapshot),
    async change(change) {
      const isSaved = await turns.run(async () => {
        const next = { ...(await snapshot()).settings, ...change };
        if (!isGlobalShortcut(next.shortcut) || !(await settingsStore.save(next))) return false;
        settings = next;
        return true;
      });
      if (!isSaved) return null;
      await revalidate();
      return turns.run(snapshot);
    },
    setRecording(next) {
      isRecording = next;
      void revalidate();
    },
    setReady(next) {
      isReady = next;
      tellPresented();
      if (isReady) void revalidate();
    },
    setHeight(next) {
      if (!window) return;
      height = Math.round(next);
      // Just after it is shown, the window's state still has the size that the browser gave it, so `place` counts.
      // Later the state does, since the user may have moved the window.
      const { content: known } = window.state;
      const { x, y, width } = place && place.width !== known.width ? place : known;
      const content = { x, y, width, height };
      window.floating?.setInputShape(shapeOf(content));
      if (presentation.isShown) window.setContent(content);
    },
    // Escape may reach the page before it has heard that it is shown. The host tells it of both, in their order.
    requestDismiss: askToDismiss,
    dismiss(presentationId) {
      if (presentationId === presentation.id) hide();
    },
    holdOpen() {
      staysOpen = true;
      // The next dialog has the focus now.
      returning?.dispose();
      returning = null;
    },
    takeFocusBack() {
      if (!presentation.isShown) return;
      window?.focus();
      returning?.dispose();
      returning = focusReturn.arm(endFocusReturn);
    },
    openChat(agentId) {
      hide();
      deps.openAgentChat(agentId);
    },
    dispose() {
      hanging.dispose();
      returning?.dispose();
      if (heldKeys !== null) shortcuts?.drop(heldKeys);
      heldKeys = null;
      // The quit closes the window, and no other must take its place.
      window = null;
    },
  };
}
