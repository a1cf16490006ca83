import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { ContentFrame, ContentLoss } from '../../contract/contentFrames.ts';
import { BRIDGE_WORLD } from '../bridge/worldName.ts';
import type { Session } from '../browser/devtools.ts';
import linkStop from './linkStop.ts?script';
import type { LiveTarget, RemoteFrame } from './liveTarget.ts';
import noPeers from './noPeers.ts?script';

/** The frames of one page whose content isn't ours, and all that stands within them. */
export interface ContentFrames {
  attach(target: LiveTarget): void;
  /** A frame is given its document. The leases for the hosts that it may reach end with it. */
  begin(frameId: string, url: string, leases: Stop[]): void;
  /** The host has no document for the frame. */
  lack(url: string): void;
  /** Whether a frame within this page's content may show outside documents. Null for any other frame. */
  mayFrame(frameId: string): boolean | null;
  /** Each of them may have news of a frame under way. */
  sessions(): Session[];
  present(): ContentFrame[];
  onLost(fn: (loss: ContentLoss) => void): Stop;
}

interface Held {
  url: string;
  /** Null until the frame has a process of its own. */
  session: Session | null;
  /** Frames at any depth below it. */
  inner: Set<string>;
  sessions: Set<Session>;
  leases: Stop[];
}

/** `watchInput` hears what the user does in a frame below one of these. */
export function createContentFrames(watchInput: (frame: Session) => void): ContentFrames {
  const held = new Map<string, Held>();
  const lost = createListeners<[ContentLoss]>();

  const endLeases = (frame: Held) => {
    for (const stop of frame.leases.splice(0)) stop();
  };
  const drop = (frameId: string) => {
    const frame = held.get(frameId);
    held.delete(frameId);
    if (frame) endLeases(frame);
  };

  /** The frame itself, and those below it that have processes of their own. */
  const follow = (frame: Held, { session, onRemoteFrame }: RemoteFrame) => {
    // Neither the document's own guard nor its policy holds in a document that it puts into a frame of its own.
    session.tell('Page.addScriptToEvaluateOnNewDocument', { source: noPeers, runImmediately: true });
    frame.sessions.add(session);
    session.onEnded(() => void frame.sessions.delete(session));
    session.on('Page.frameAttached', ({ frameId }) => void frame.inner.add(frameId));
    onRemoteFrame((inner) => {
      watchInput(inner.session);
      follow(frame, inner);
    });
  };

  return {
    attach(target) {
      const { session } = target;
      target.onRemoteFrame((remote) => {
        const frame = held.get(remote.id);
        if (!frame) return;
        frame.session = remote.session;
        remote.session.tell('Page.addScriptToEvaluateOnNewDocument', {
          source: linkStop,
          worldName: BRIDGE_WORLD,
          runImmediately: true,
        });
        follow(frame, remote);
        remote.session.on('Inspector.targetCrashed', () => {
          if (held.get(remote.id) !== frame) return;
          endLeases(frame);
          frame.session = null;
          lost.tell({ url: frame.url, reason: 'ended' });
        });
      });
      session.on('Page.frameDetached', ({ frameId, reason }) => {
        if (reason === 'remove') drop(frameId);
      });
      session.onEnded(() => held.forEach((_, frameId) => drop(frameId)));
    },
    begin(frameId, url, leases) {
      const frame = held.get(frameId) ?? {
        url,
        session: null,
        inner: new Set(),
        sessions: new Set(),
        leases: [],
      };
      held.set(frameId, frame);
      // The new leases are held already, so connections that they also cover stay open.
      endLeases(frame);
      frame.leases = leases;
    },
    lack: (url) => lost.tell({ url, reason: 'missing' }),
    mayFrame(frameId) {
      for (const { inner, leases: open } of held.values()) if (inner.has(frameId)) return open.length > 0;
      return null;
    },
    sessions: () => [...held.values()].flatMap(({ sessions }) => [...sessions]),
    present: () =>
      [...held.values()].flatMap(({ url, session }) =>
        session
          ? {
              url,
              async answer() {
                await session.send('Page.getFrameTree');
              },
              end: () => session.tell('Page.crash'),
            }
          : [],
      ),
    onLost: lost.add,
  };
}
