import type { ShareReach } from '../../client/sharing/vocabulary.ts';

/** A Bot stays published when its list is emptied, but then only its owner can use it. */
export const reachesNobody = (reach: ShareReach): boolean =>
  reach.kind === 'private' || (reach.kind === 'people' && reach.othersCount === 0);
