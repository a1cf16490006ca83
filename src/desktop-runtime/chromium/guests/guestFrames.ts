import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Session } from '../browser/devtools.ts';
import { followFrames } from '../pages/frames.ts';
import type { LiveTarget, RemoteFrame } from '../pages/liveTarget.ts';

export type GuestFrameRole = 'main' | 'inner';

/** The frames below one guest's wrapper, at any depth and in any process. */
export interface GuestFrames {
  roleOf(frameId: string): GuestFrameRole | null;
  /** Each of them may have news of a frame under way. */
  sessions(): Session[];
  follow(wrapper: RemoteFrame): void;
  /** Resolves when the owner has removed the wrapper and all that stands below it. A wrapper that stays is crashed. */
  whenGone(): Promise<void>;
}

/** Far longer than a busy page needs. */
const removal = createDeadlinePolicy({ name: 'tamb-guest-removal', timeoutMs: 10_000 });

/** `hold` gets the guest's own frame before its first script. */
export function createGuestFrames(hold: (target: LiveTarget) => void): GuestFrames {
  const roles = new Map<string, GuestFrameRole>();
  const sessions = new Set<Session>();

  const listen = ({ session }: RemoteFrame, role: GuestFrameRole) => {
    sessions.add(session);
    session.onEnded(() => void sessions.delete(session));
    session.on('Page.frameAttached', ({ frameId }) => {
      // A frame that comes back from another process is told of again.
      if (!roles.has(frameId)) roles.set(frameId, role);
    });
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'remove') roles.delete(frameId);
    });
  };

  const holdMain = (main: RemoteFrame) => {
    const opened = createListeners<[RemoteFrame]>();
    const descend = (frame: RemoteFrame) => {
      listen(frame, 'inner');
      frame.onRemoteFrame((inner) => {
        descend(inner);
        opened.tell(inner);
      });
    };
    descend(main);
    hold({
      id: main.id,
      session: main.session,
      frames: followFrames(main.session, main.id),
      hasRemoteFrames: true,
      onRemoteFrame: opened.add,
      // The frames within a remote frame are held from its start.
      holdFrames() {},
    });
  };

  return {
    roleOf: (frameId) => roles.get(frameId) ?? null,
    sessions: () => [...sessions],
    follow(wrapper) {
      listen(wrapper, 'main');
      wrapper.onRemoteFrame(holdMain);
    },
    async whenGone() {
      const [wrapper] = sessions;
      const gone = Promise.all(Array.from(sessions, whenDocumentEnds));
      await removal.run(() => gone).catch(() => wrapper?.tell('Page.crash'));
      await gone;
    },
  };
}

const whenDocumentEnds = (session: Session) =>
  new Promise<void>((resolve) => {
    session.onEnded(resolve);
    session.on('Inspector.targetCrashed', () => resolve());
  });
