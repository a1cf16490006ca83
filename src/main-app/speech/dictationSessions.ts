import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import { createRunCount } from '../../foundation/tasks/runCount.ts';
import type { DictationStream, TranscriptionClient } from './transcriptionClient.ts';

export interface DictationSessions {
  /** Ends whatever else is being dictated, in any window. */
  start(page: Page, language?: string): string;
  pushAudio(sessionId: string, pcm16: Uint8Array): void;
  /** The text is empty for a session that another one has ended. */
  stop(sessionId: string): Promise<{ text: string }>;
  cancel(sessionId: string): void;
  /** Also while the last words are still written down. */
  isLive(): boolean;
  endAll(): void;
}

interface Session {
  stream: DictationStream;
  isSuperseded: boolean;
  stopWatching: Stop;
}

/** One dictation at a time. A session ends with its page, so no stream to the service stays open for nobody. */
export function createDictationSessions(deps: {
  openStream: TranscriptionClient['openDictation'];
  emitText(event: HostEvents['dictation-text']): void;
  whenPageLeaves(page: Page, onLeft: () => void): Stop;
}): DictationSessions {
  /** A superseded one stays until its page asks for its text. */
  const sessions = new Map<string, Session>();
  let count = 0;
  const finishing = createRunCount();

  const supersede = (sessionId: string, session: Session) => {
    if (session.isSuperseded) return;
    session.isSuperseded = true;
    session.stream.cancel();
    deps.emitText({ sessionId, isEnded: true });
  };
  const remove = (sessionId: string): Session | undefined => {
    const session = sessions.get(sessionId);
    session?.stopWatching();
    sessions.delete(sessionId);
    return session;
  };
  const cancel = (sessionId: string) => {
    const session = remove(sessionId);
    if (session) supersede(sessionId, session);
  };

  return {
    start(page, language) {
      for (const [sessionId, session] of sessions) supersede(sessionId, session);
      const sessionId = `dictation-${++count}`;
      const isLive = () => sessions.get(sessionId)?.isSuperseded === false;
      const stream = deps.openStream({
        language,
        onText(text) {
          // A page that has stopped wants the last words too, should the line die before all of them have come.
          if (!session.isSuperseded) deps.emitText({ sessionId, text });
        },
        onEnded() {
          if (isLive()) deps.emitText({ sessionId, isEnded: true });
        },
      });
      const stopWatching = deps.whenPageLeaves(page, () => cancel(sessionId));
      const session: Session = { stream, isSuperseded: false, stopWatching };
      sessions.set(sessionId, session);
      return sessionId;
    },
    pushAudio(sessionId, pcm16) {
      const session = sessions.get(sessionId);
      if (session && !session.isSuperseded) session.stream.pushAudio(pcm16);
    },
    async stop(sessionId) {
      const session = remove(sessionId);
      invariant(session, `DictationSessions.stop: unknown ${sessionId}`);
      return { text: session.isSuperseded ? '' : await finishing.run(() => session.stream.stop()) };
    },
    cancel,
    isLive: () =>
      finishing.isRunning() || Array.from(sessions.values()).some(({ isSuperseded }) => !isSuperseded),
    endAll() {
      for (const [sessionId, session] of sessions) supersede(sessionId, session);
    },
  };
}
