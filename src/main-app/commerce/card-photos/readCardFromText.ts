import type { CardPhotoRead } from '../../../contracts/host/cardPhotos.ts';
import { cardExpiryOf } from './expiry.ts';
import { cardholderNameOf } from './holderName.ts';
import { groupCardPhotoLines } from './lineClusters.ts';
import { otherCardPhotosOf, showsOtherCard, summarizeCardPhotos } from './otherCards.ts';
import type { PhotoBlocks, PhotoLines } from './recognisedText.ts';
import { cardSecurityCodeOf } from './securityCode.ts';

/** Picks one card's details out of the recognised text of its photos. */
export function readCardFromPhotoText(blocks: readonly PhotoBlocks[]): CardPhotoRead {
  const photos = blocks.map((photo) => photo.flat());
  const { number, differentCards, usedLines } = groupCardPhotoLines(photos, blocks);
  if (differentCards) return { outcome: 'not_found' };

  const isForeign = (lines: PhotoLines) =>
    number !== undefined &&
    showsOtherCard(lines, { lastFour: number.slice(-4), usedLines, bankAccounts: true });
  const expiry = cardExpiryOf(
    photos.map((lines) => (isForeign(lines) ? [] : lines)),
    usedLines,
  );
  const name = cardholderNameOf(photos, blocks);
  if (!number && !expiry && !name) return { outcome: 'not_found' };

  const read = {
    outcome: 'read',
    number: number ?? '',
    expMonth: expiry?.month ?? 0,
    expYear: expiry?.year ?? 0,
    cardholderName: name ?? '',
  } as const;
  if (!number) return read;
  const summaries = summarizeCardPhotos(photos, usedLines);
  const otherCards = otherCardPhotosOf({ summaries, photos, number, expiry, usedLines });
  const securityCode = cardSecurityCodeOf({ photos, number, usedLines, otherCards });
  return securityCode ? { ...read, securityCode } : read;
}
