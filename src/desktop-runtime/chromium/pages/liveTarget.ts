import type { Session } from '../browser/devtools.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { Frames } from './frames.ts';

/** A frame with a process and a session of its own. Its listeners hear of it before its first script. */
export interface RemoteFrame {
  id: string;
  session: Session;
  onRemoteFrame(fn: (frame: RemoteFrame) => void): Stop;
}

/** A page as the browser has it. After a crash of the browser the same handle gets another one. */
export interface LiveTarget {
  /** The browser's name for the page, and for its main frame. */
  id: string;
  session: Session;
  frames: Frames;
  /** Frames of other sites, and closed-off ones, have processes and sessions of their own. */
  readonly hasRemoteFrames: boolean;
  onRemoteFrame: RemoteFrame['onRemoteFrame'];
  /** A frame waits for us only if this was called before its load began. After the page's load it happens by itself. */
  holdFrames(): void;
}
