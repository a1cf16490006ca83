import type { Session } from '../browser/devtools.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { Frames } from './frames.ts';

/** A page as the browser has it. After a crash of the browser the same handle gets another one. */
export interface LiveTarget {
  /** The browser's name for the page, and for its main frame. */
  id: string;
  session: Session;
  frames: Frames;
  /** Frames of other sites, and closed-off ones, have processes and sessions of their own. */
  readonly hasRemoteFrames: boolean;
  onRemoteFrame(fn: (session: Session) => void): Stop;
}
