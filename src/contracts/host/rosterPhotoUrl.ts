import type { RosterPhotoAccess } from './rosterPhotos.ts';

export const ROSTER_PHOTO_SCHEME = 'tamb-avatar';

/** The first window opens before the host can announce this, so its page goes by the constant. */
export const ROSTER_PHOTO_ACCESS: RosterPhotoAccess = { address: `${ROSTER_PHOTO_SCHEME}://roster/` };

export const rosterPhotoUrl = (key: string, { address } = ROSTER_PHOTO_ACCESS): string => address + key;
