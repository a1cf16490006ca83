import { isOneOf } from '../../foundation/validate/records.ts';

export const CARD_PHOTO_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'] as const;
export const CARD_PHOTOS_MAX = 4;
export const CARD_PHOTOS_MAX_BYTES = 20 * 1024 * 1024;

export interface CardPhoto {
  image: Uint8Array;
  mimeType: string;
}

/** What wasn't read is "" or 0. The year has two digits or four. */
export type CardPhotoRead =
  | {
      outcome: 'read';
      number: string;
      expMonth: number;
      expYear: number;
      cardholderName: string;
      securityCode?: string;
    }
  | { outcome: 'not_found' | 'invalid_photo' | 'unavailable' | 'rate_limited' | 'refused' };

/** "unknown": the image wasn't looked at. */
export interface CardImageVerdict {
  outcome: 'card' | 'not_card' | 'unknown';
}

export const areWithinCardPhotoLimits = (photos: readonly CardPhoto[]): boolean =>
  photos.length >= 1 &&
  photos.length <= CARD_PHOTOS_MAX &&
  photos.every(({ image, mimeType }) => image.length > 0 && isOneOf(CARD_PHOTO_TYPES, mimeType)) &&
  photos.reduce((total, { image }) => total + image.length, 0) <= CARD_PHOTOS_MAX_BYTES;
