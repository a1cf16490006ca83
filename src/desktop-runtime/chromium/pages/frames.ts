import type { Session } from '../browser/devtools.ts';

/**
 * Whose content a frame shows. It is settled by the first document that the frame asks for, and from then on only
 * ever loses trust: a request may still come from the document before the one that is being loaded.
 */
export type FrameHolder =
  | { kind: 'app' }
  | { kind: 'empty' }
  /** Content that isn't ours, from the one address that the frame may ever ask for. */
  | { kind: 'content'; url: string }
  | { kind: 'outside' };

export interface Frames {
  readonly topId: string;
  holderOf(frameId: string): FrameHolder | null;
  urlOf(frameId: string): string;
  /** A document has been let into the frame. */
  settle(frameId: string, url: string, holder: FrameHolder): void;
}

/** Follows the frames of one page. Those inside another site's frame belong to that one and stay unknown here. */
export function followFrames(session: Session, topId: string): Frames {
  const holders = new Map<string, FrameHolder>([[topId, { kind: 'app' }]]);
  const urls = new Map<string, string>();

  session.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
    // A frame that comes back from another process is told of again.
    if (holders.has(frameId)) return;
    // Only a frame directly in the app's own document can hold the app's content.
    holders.set(frameId, parentFrameId === topId ? { kind: 'empty' } : { kind: 'outside' });
  });
  session.on('Page.frameDetached', ({ frameId, reason }) => {
    if (reason === 'swap') {
      // The frame only moves to another process, where nobody hears of content that the page itself has put into it.
      if (!urls.has(frameId)) urls.set(frameId, 'about:srcdoc');
      return;
    }
    holders.delete(frameId);
    urls.delete(frameId);
  });
  session.on('Page.frameNavigated', ({ frame }) => void urls.set(frame.id, frame.url));

  return {
    topId,
    holderOf: (frameId) => holders.get(frameId) ?? null,
    urlOf: (frameId) => urls.get(frameId) ?? 'about:blank',
    settle(frameId, url, holder) {
      // Frames in processes of their own don't tell where they are.
      urls.set(frameId, url);
      const before = holders.get(frameId);
      if (before?.kind === 'empty') holders.set(frameId, holder);
      else if (before?.kind === 'content' && !(holder.kind === 'content' && holder.url === before.url))
        holders.set(frameId, { kind: 'outside' });
    },
  };
}
