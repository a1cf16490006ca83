import type { ShareReach } from '../../client/sharing/vocabulary.ts';

/** A Bot stays published when its list is emptied, but is its owner's alone all the same. */
export const reachesNobody = (reach: ShareReach): boolean =>
  reach.kind === 'private' || (reach.kind === 'people' && reach.othersCount === 0);
