import type { UpdateTrack } from '../../contracts/host/updateStatus.ts';

/** What the update feed offers, and what goes wrong with it. */
export interface UpdateHabits {
  /** Nothing is offered when left out. */
  version?: string;
  /** The track whose newest build it is; `stable` when left out. The other tracks have none. */
  track?: UpdateTrack;
  /** The file that is offered as this version, to computers like this one; a small stand-in when left out. */
  file?: string;
  /** How many downloads break off halfway. */
  cuts?: number;
  /** What the feed says of the file's digest; the truth when left out. */
  digest?: 'wrong' | 'missing';
  /** How long a download takes. */
  downloadMs?: number;
  /** Whether the backend no longer answers this version of the app. */
  refusesApp?: boolean;
}
