import type { Clock } from '../../../foundation/clock.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

/** Tells the host when the user begins or stops writing to the selected Bot. */
export interface ComposingPresence {
  /** For changes of the draft that aren't the user's typing. */
  pause(): void;
  resume(): void;
  watch(subscribeSelection: (onChange: () => void) => Stop): Stop;
}

/** After a pause this long, the host has forgotten that the user is writing. */
const REANNOUNCE_AFTER_MS = 240_000;

const isComposing = (text: string) => text.trim() !== '';

export function createComposingPresence(deps: {
  desktop: Pick<DesktopClient, 'setComposingAgent'>;
  draftTextOf(agentId: string): CellView<string>;
  readSelectedAgentId(): string | null;
  isDisposed(): boolean;
  clock: Clock;
}): ComposingPresence {
  const { desktop, clock } = deps;
  let watched: { agentId: string; draft: CellView<string>; stop: Stop } | null = null;
  let last = { text: '', atMs: 0 };
  let isPaused = false;

  const takeDraft = () => {
    last = { text: watched?.draft.get() ?? '', atMs: clock.monotonicNow() };
  };
  const announce = (agentId: string, composing: boolean) =>
    reportOutcome('client-presence', desktop.setComposingAgent({ agentId, composing }));

  const noteDraft = () => {
    if (!watched || isPaused || deps.isDisposed() || watched.draft.get() === last.text) return;
    const before = last;
    takeDraft();
    const [was, is] = [isComposing(before.text), isComposing(last.text)];
    const isDue = was && is && last.atMs - before.atMs >= REANNOUNCE_AFTER_MS;
    if (isDue) announce(watched.agentId, false);
    if (isDue || was !== is) announce(watched.agentId, is);
  };
  const forget = () => {
    watched?.stop();
    watched = null;
  };
  const followSelection = () => {
    const agentId = deps.readSelectedAgentId();
    if (deps.isDisposed() || agentId === (watched?.agentId ?? null)) return;
    forget();
    if (agentId === null) return;
    const draft = deps.draftTextOf(agentId);
    watched = { agentId, draft, stop: draft.subscribe(noteDraft) };
    takeDraft();
  };

  return {
    pause() {
      isPaused = true;
    },
    resume() {
      isPaused = false;
      takeDraft();
    },
    watch(subscribeSelection) {
      const stop = subscribeSelection(followSelection);
      followSelection();
      return () => {
        stop();
        forget();
      };
    },
  };
}
