import {
  CARD_PHOTO_TYPES,
  CARD_PHOTOS_MAX,
  CARD_PHOTOS_MAX_BYTES,
} from '../../../../contracts/host/cardPhotos.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';

export type PhotoRefusal = 'not_image' | 'too_many' | 'too_large';

function refusalOf(photos: readonly File[], file: File): PhotoRefusal | undefined {
  if (!isOneOf(CARD_PHOTO_TYPES, file.type) || file.size === 0) return 'not_image';
  if (photos.length >= CARD_PHOTOS_MAX) return 'too_many';
  const bytes = photos.reduce((total, { size }) => total + size, file.size);
  return bytes > CARD_PHOTOS_MAX_BYTES ? 'too_large' : undefined;
}

/** Adds the files that fit, and says why the first of the others didn't. */
export function admitPhotos(kept: readonly File[], files: readonly File[]) {
  const photos = [...kept];
  const refusals: PhotoRefusal[] = [];
  for (const file of files) {
    const refusal = refusalOf(photos, file);
    if (refusal) refusals.push(refusal);
    else photos.push(file);
  }
  return { photos, refusal: refusals.at(0) };
}
