import { rosterPhotoUrl } from '../../contracts/host/rosterPhotoUrl.ts';

export interface Photographed {
  /** Empty or absent: no photo is at hand. */
  avatarDataUrl?: string | null | undefined;
  /** The key of a photo that the host fetches, as of teammates and their Bots. */
  avatarPhoto?: string | null | undefined;
}

export const photoSourceOf = ({ avatarDataUrl, avatarPhoto }: Photographed) =>
  !avatarDataUrl && avatarPhoto ? rosterPhotoUrl(avatarPhoto) : avatarDataUrl;
